import {
  type AfterViewInit,
  Component,
  DestroyRef,
  computed,
  inject,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, type FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { RegistrationStatus } from '../../../records/account.enums';
import { ProductType } from '../../../records/app.enums';
import type { Registered, RegistrationOptions } from '../../../records/registration.model';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { IovationService } from '../../../core/requests/iovation.service';
import { UnderscoreToCamelCaseService } from '../../../core/requests/underscore-to-camel-case.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { MISSING_TEXT } from '../../../ui/forms/field-message.component';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { DataProtectionDeclarationComponent } from '../../data-protection/data-protection-declaration.component';
import { PersonalDataControllerMessageComponent } from '../../data-protection/personal-data-controller-message.component';
import { UnfoldingTextComponent } from '../../data-protection/unfolding-text.component';
import { closeWhenLoggedIn } from '../close-when-logged-in';
import { DataUseNoteComponent } from '../data-use-note.component';
import { operatorSite } from '../operator-site';
import { OwnRegistration, type RegistrationResult } from '../own-registration.service';
import { withCallingCode } from '../phone-codes';
import { RegistrationConfirmationComponent } from '../registration-confirmation.component';
import { goesOnAfterLogin } from '../registration-guard.service';
import { RegistrationSender } from '../registration-sender';
import { typedValues } from '../registration.fields';
import { shopDevice } from '../shop-device';
import { RegistrationBirthdateInputComponent } from './registration-birthdate-input.component';
import { accountFields, nameFields, personFields } from './registration-two-steps.fields';

/** Steps at which a player can continue an unfinished registration after logging in. */
const AFTER_LOGIN: readonly RegistrationStatus[] = [
  RegistrationStatus.openPersonal,
  RegistrationStatus.smsVerification,
];

/** Opens an account in two steps. The first asks for login and password, the second for personal data. */
@Component({
  selector: 'registration-two-steps',
  imports: [
    ReactiveFormsModule,
    DataProtectionDeclarationComponent,
    PersonalDataControllerMessageComponent,
    UnfoldingTextComponent,
    DataUseNoteComponent,
    FormFieldsComponent,
    ModalComponent,
    RegistrationConfirmationComponent,
    RegistrationBirthdateInputComponent,
    RegistrationFiveStepsCustomCheckboxComponent,
    RegistrationFiveStepsSelectModalComponent,
  ],
  providers: [OwnRegistration, RegistrationSender, { provide: MISSING_TEXT, useValue: 'Wymagane' }],
  templateUrl: './registration-two-steps.component.html',
  styleUrl: '../registration-dialog.css',
})
export class RegistrationTwoStepsComponent implements AfterViewInit {
  private readonly registration = inject(OwnRegistration);
  private readonly iovationService = inject(IovationService);
  private readonly camelCase = inject(UnderscoreToCamelCaseService);
  private readonly destroyRef = inject(DestroyRef);

  /** The dialogs in this component's template, without those of its child components. */
  private readonly frames = viewChildren(ModalComponent);
  private readonly basicModal = viewChild.required<ModalComponent>('basicModal');
  private readonly personalModal = viewChild.required<ModalComponent>('personalModal');
  private readonly confirmation = viewChild.required(RegistrationConfirmationComponent);

  protected readonly accountFields = accountFields;
  protected readonly nameFields = nameFields;
  /** Fields for personal data; undefined until the server has sent their options. */
  protected readonly personFields = signal<FormField[] | undefined>(undefined);
  protected readonly registrationBasicForm = accountForm();
  protected readonly registrationPersonalForm = computed(() =>
    formOf([...nameFields, { kind: 'date', name: 'birth_date', label: '' }, ...(this.personFields() ?? [])]),
  );

  protected readonly showProtectionFacilitiesRead = signal(false);
  /**
   * Whether the form is open just to change the telephone number. Closing it then returns to the dialog for the SMS
   * code.
   */
  protected readonly isForOtherNumber = signal(false);
  /**
   * Login of this registration, shown above the form. A player who finds an unfinished registration can see whether it
   * is his own.
   */
  protected readonly ownLogin = signal<string | undefined>(undefined);
  /**
   * On shop devices, customers change their telephone number in a small dialog that closes automatically. If the
   * registration form were used instead and left open, the next customer could read the personal data in it.
   */
  protected readonly isShopDevice = shopDevice();
  private readonly sender = inject(RegistrationSender);
  protected readonly isSending = this.sender.isSending;
  protected readonly site = operatorSite;
  private readonly hasLoggedIn = goesOnAfterLogin(inject(ActivatedRoute).snapshot, inject(DialogOutletService));
  private termsVersion?: string | number;
  private currentCountryCode = '';

  constructor() {
    closeWhenLoggedIn(
      () =>
        !this.confirmation().smsVerificationEnabled() &&
        (this.confirmation().isAsking() || this.frames().some((frame) => frame.visible())),
    );
  }

  ngAfterViewInit(): void {
    void this.read(this.registration.find('twoSteps'), (options) => {
      this.termsVersion = options.terms;
      if (options.showProtectionFacilitiesRead) {
        this.registrationBasicForm.addControl('protection_facilities_read', consent());
        this.showProtectionFacilitiesRead.set(true);
      }
      if (!Object.values(RegistrationStatus).includes(options.status!)) this.confirmation().fail();
      else if (!this.hasLoggedIn || !AFTER_LOGIN.includes(options.status!)) this.confirmation().ask(options);
      else if (!this.registration.goOnAfterLogin(options)) return;
      else if (options.status === RegistrationStatus.openPersonal) this.openPersonalModal();
      else this.confirmation().confirm({ smsVerification: true });
    });
  }

  protected openBasicModal(): void {
    // Without the version of the terms, the player can't accept them.
    if (this.termsVersion === undefined) this.confirmation().fail();
    else this.basicModal().show();
  }

  protected async onBasicFormSubmit(): Promise<void> {
    const record = {
      ...typedValues(this.registrationBasicForm.value),
      registration_product_type: ProductType.sportsbook,
      accepted_terms_version: this.termsVersion,
    };
    if (!(await this.send(this.registrationBasicForm, () => this.registration.sendFirstStep(record)))) return;
    this.basicModal().hide();
    this.openPersonalModal();
  }

  protected async onPersonalFormSubmit(): Promise<void> {
    const form = this.registrationPersonalForm();
    const body = new FormData();
    const values = typedValues(withoutBareCode(form.value));
    for (const [name, value] of Object.entries(values)) body.append(name, String(value));
    body.append('registration_product_type', ProductType.sportsbook);
    const answer = await this.send(form, () =>
      this.registration.sendSecondStep(this.iovationService.extendFormData(body)),
    );
    if (!answer) return;
    this.personalModal().hide();
    this.confirmation().confirm(answer);
  }

  protected openPersonalModal(): void {
    this.ownLogin.set(this.registration.login);
    void this.read(this.registration.readSecondStep(), (options) => {
      const fields = personFields(options);
      if (!fields) return this.confirmation().fail();
      this.personFields.set(fields);
      this.fill(this.registrationPersonalForm(), options.user);
      this.personalModal().show();
    });
  }

  protected onChangePhoneNumber(): void {
    this.isForOtherNumber.set(true);
    this.openPersonalModal();
  }

  protected onPersonalClose(): void {
    if (this.isForOtherNumber()) this.confirmation().confirm({ smsVerification: true });
  }

  private fill(form: FormGroup, user: RegistrationOptions['user'] = {}): void {
    const known = user as Partial<Record<string, string>>;
    this.currentCountryCode = user.country ?? '';
    for (const [name, control] of Object.entries(form.controls))
      control.setValue(known[this.camelCase.removeUnderscoresFromKey(name)] || '');
    const { country, telephone } = form.controls;
    country!.valueChanges.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((code: string) => {
      if (code === this.currentCountryCode) return;
      telephone!.setValue(withCallingCode(telephone!.value, this.currentCountryCode, code));
      this.currentCountryCode = code;
    });
  }

  /** Sends a form. If the server accepts it, clears the form and returns the response. */
  private async send(
    form: FormGroup,
    send: () => Promise<RegistrationResult<unknown>>,
  ): Promise<Registered | undefined> {
    const result = await this.sender.send(form, send);
    if (result?.state === 'done') {
      form.reset();
      return (result.answer ?? {}) as Registered;
    }
    const { isShown, rest } = result ? this.sender.explain(form, result) : { isShown: true };
    if (!isShown) this.confirmation().fail(rest);
    return undefined;
  }

  private async read<T>(reading: Promise<RegistrationResult<T>>, next: (options: T) => void): Promise<void> {
    const result = await reading;
    if (result?.state === 'done') next(result.answer);
    else if (result) this.confirmation().fail(result.message);
  }
}

/**
 * Choosing a country puts its calling code into the telephone field. If the player has typed nothing else, the field is
 * sent empty.
 */
function withoutBareCode(values: Record<string, unknown>): Record<string, unknown> {
  const { telephone, country } = values;
  const isBare = String(telephone).trim() === withCallingCode('', '', String(country)).trim();
  return isBare ? { ...values, telephone: '' } : values;
}

/**
 * Form control for the checkbox of a consent. The form is sent even if the checkbox is unticked, because the server
 * checks the consent and returns the error message.
 */
const consent = () => new FormControl(false, Validators.required);

function accountForm(): FormGroup {
  const form: FormGroup = formOf(accountFields);
  form.addControl('accept_terms', consent());
  return form;
}
