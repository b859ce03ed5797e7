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
import type { Observable } from 'rxjs';
import { RegistrationStatus } from '../../../records/account.enums';
import { ProductType } from '../../../records/app.enums';
import type { RegistrationOptions } from '../../../records/registration.model';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { IovationService } from '../../../core/requests/iovation.service';
import { UnderscoreToCamelCaseService } from '../../../core/requests/underscore-to-camel-case.service';
import type { Result } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { MISSING_TEXT } from '../../../ui/forms/field-message.component';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { serverMessage } from '../../../ui/forms/server-messages';
import { DataProtectionDeclarationComponent } from '../../data-protection/data-protection-declaration.component';
import { PersonalDataControllerMessageComponent } from '../../data-protection/personal-data-controller-message.component';
import { UnfoldingTextComponent } from '../../data-protection/unfolding-text.component';
import { closeForPlayers } from '../close-for-players';
import { DataUseNoteComponent } from '../data-use-note.component';
import { operatorSite } from '../operator-site';
import { withCallingCode } from '../phone-codes';
import { RegistrationConfirmationComponent } from '../registration-confirmation.component';
import { CONFIRMATIONS, RegistrationSender } from '../registration-sender';
import { type Registered, RegistrationService } from '../registration.service';
import { RegistrationBirthdateInputComponent } from './registration-birthdate-input.component';
import { accountFields, nameFields, personFields } from './registration-two-steps.fields';

/** Opens an account in two steps: the login first, then the person. */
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
  providers: [RegistrationSender, { provide: MISSING_TEXT, useValue: 'Wymagane' }],
  templateUrl: './registration-two-steps.component.html',
  styleUrl: '../registration-dialog.css',
})
export class RegistrationTwoStepsComponent implements AfterViewInit {
  private readonly registrationService = inject(RegistrationService);
  private readonly iovationService = inject(IovationService);
  private readonly camelCase = inject(UnderscoreToCamelCaseService);
  private readonly destroyRef = inject(DestroyRef);

  /** Without those inside the other widgets. */
  private readonly frames = viewChildren(ModalComponent);
  private readonly basicModal = viewChild.required<ModalComponent>('basicModal');
  private readonly personalModal = viewChild.required<ModalComponent>('personalModal');
  private readonly confirmation = viewChild.required(RegistrationConfirmationComponent);

  protected readonly accountFields = accountFields;
  protected readonly nameFields = nameFields;
  /** None until the server has said what there is to choose from. */
  protected readonly personFields = signal<FormField[] | undefined>(undefined);
  protected readonly registrationBasicForm = accountForm();
  protected readonly registrationPersonalForm = computed(() =>
    formOf([...nameFields, { kind: 'date', name: 'birth_date', label: '' }, ...(this.personFields() ?? [])]),
  );

  protected readonly showProtectionFacilitiesRead = signal(false);
  private readonly sender = inject(RegistrationSender);
  protected readonly isSending = this.sender.isSending;
  protected readonly site = operatorSite;
  /** The player has just shown his password. An address can't say so for him. */
  private readonly hasLoggedIn =
    !!inject(ActivatedRoute).snapshot.params['hasLoggedIn'] &&
    inject(DialogOutletService).hasOpened('register-two-steps');
  private termsVersion?: string | number;
  private currentCountryCode = '';

  constructor() {
    closeForPlayers(
      () =>
        !this.confirmation().smsVerificationEnabled() &&
        (this.confirmation().isAsking() || this.frames().some((frame) => frame.visible())),
    );
  }

  ngAfterViewInit(): void {
    this.read(this.registrationService.fetchRegistrationBasicFormOptions(), (options) => {
      this.sender.begin(options);
      this.termsVersion = options.terms;
      if (options.showProtectionFacilitiesRead) {
        this.registrationBasicForm.addControl('protection_facilities_read', consent());
        this.showProtectionFacilitiesRead.set(true);
      }
      if (!Object.values(RegistrationStatus).includes(options.status!)) this.confirmation().fail();
      else if (options.status === RegistrationStatus.openPersonal && this.hasLoggedIn) this.openPersonalModal();
      else this.confirmation().ask(options);
    });
  }

  protected openBasicModal(): void {
    // Nobody can accept terms that the server doesn't name.
    if (this.termsVersion === undefined) this.confirmation().fail();
    else this.basicModal().show();
  }

  protected async onBasicFormSubmit(): Promise<void> {
    const command = this.registrationService.registerUserBasic({
      ...this.registrationBasicForm.value,
      registration_product_type: ProductType.sportsbook,
      accepted_terms_version: this.termsVersion,
    });
    const sending = this.sender.send(this.registrationBasicForm, command, {
      read: this.registrationService.fetchRegistrationBasicFormOptions,
      steps: [RegistrationStatus.openPersonal],
    });
    if (!(await this.answerOf(this.registrationBasicForm, sending))) return;
    this.basicModal().hide();
    this.openPersonalModal();
  }

  protected async onPersonalFormSubmit(): Promise<void> {
    const form = this.registrationPersonalForm();
    const body = new FormData();
    for (const [name, value] of Object.entries(withoutBareCode(form.value))) body.append(name, String(value));
    body.append('registration_product_type', ProductType.sportsbook);
    const command = this.registrationService.registerUserPersonal(this.iovationService.extendFormData(body));
    const sending = this.sender.send(form, command, {
      read: this.registrationService.fetchRegistrationPersonalFormOptions,
      steps: CONFIRMATIONS,
      sent: body,
    });
    const answer = await this.answerOf(form, sending);
    if (!answer) return;
    this.personalModal().hide();
    this.confirmation().confirm(answer);
  }

  protected openPersonalModal(): void {
    this.read(this.registrationService.fetchRegistrationPersonalFormOptions(), (options) => {
      const fields = personFields(options);
      if (!fields) return this.confirmation().fail();
      this.personFields.set(fields);
      this.fill(this.registrationPersonalForm(), options.user);
      this.personalModal().show();
    });
  }

  /** Shows what the server knows of the player already. */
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

  /** Gives the answer to a form that was taken, which is empty then. */
  private async answerOf(
    form: FormGroup,
    sending: Promise<Result<unknown> | undefined>,
  ): Promise<Registered | undefined> {
    const result = await sending;
    if (result?.state === 'done') {
      form.reset();
      return (result.answer ?? {}) as Registered;
    }
    const { isShown, rest } = result ? this.sender.explain(form, result) : { isShown: true };
    if (!isShown) this.confirmation().fail(rest);
    return undefined;
  }

  private read<T>(answer: Observable<T>, next: (options: T) => void): void {
    answer.pipe(takeUntilDestroyed(this.destroyRef)).subscribe({
      next,
      error: (error: unknown) => this.confirmation().fail(serverMessage(error)),
    });
  }
}

/** Choosing a country writes its calling code, which is no number yet. */
function withoutBareCode(values: Record<string, unknown>): Record<string, unknown> {
  const { telephone, country } = values;
  const isBare = String(telephone).trim() === withCallingCode('', '', String(country)).trim();
  return isBare ? { ...values, telephone: '' } : values;
}

/** The server judges an empty box. */
const consent = () => new FormControl(false, Validators.required);

function accountForm(): FormGroup {
  const form: FormGroup = formOf(accountFields);
  form.addControl('accept_terms', consent());
  return form;
}
