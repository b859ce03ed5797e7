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
import { type Observable, map } from 'rxjs';
import { RegistrationStatus } from '../../../records/account.enums';
import { ProductType } from '../../../records/app.enums';
import type { RegistrationOptions } from '../../../records/registration.model';
import type { Outcome } from '../../../core/requests/command';
import { IovationService } from '../../../core/requests/iovation.service';
import { UnderscoreToCamelCaseService } from '../../../core/requests/underscore-to-camel-case.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { MISSING_TEXT } from '../../../ui/forms/field-message.component';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { serverMessage } from '../../../ui/forms/server-messages';
import { FailureDialogComponent } from '../../user-manager/failure-dialog.component';
import { closeForPlayers } from '../close-for-players';
import { DataProtectionNoticeComponent } from '../data-protection-notice.component';
import { DataUseNoteComponent } from '../data-use-note.component';
import { operatorSite } from '../operator-site';
import { withCallingCode } from '../phone-codes';
import { RegistrationSender, isAnything, isRegistered, registeredIn } from '../registration-sender';
import { RegistrationSmsVerificationComponent } from '../registration-sms-verification.component';
import { RegistrationService } from '../registration.service';
import { RegistrationBirthdateInputComponent } from './registration-birthdate-input.component';
import { accountFields, nameFields, personFields } from './registration-two-steps.fields';

/** Opens an account in two steps: the login first, then the person. */
@Component({
  selector: 'registration-two-steps',
  imports: [
    ReactiveFormsModule,
    DataProtectionNoticeComponent,
    DataUseNoteComponent,
    FormFieldsComponent,
    ModalComponent,
    RegistrationBirthdateInputComponent,
    FailureDialogComponent,
    RegistrationFiveStepsCustomCheckboxComponent,
    RegistrationFiveStepsSelectModalComponent,
    RegistrationSmsVerificationComponent,
  ],
  providers: [{ provide: MISSING_TEXT, useValue: 'Wymagane' }],
  templateUrl: './registration-two-steps.component.html',
  styleUrl: '../registration-dialog.css',
})
export class RegistrationTwoStepsComponent implements AfterViewInit {
  private readonly registrationService = inject(RegistrationService);
  private readonly iovationService = inject(IovationService);
  private readonly navigationService = inject(NavigationService);
  private readonly camelCase = inject(UnderscoreToCamelCaseService);
  private readonly destroyRef = inject(DestroyRef);

  /** Without those inside the other widgets. */
  private readonly frames = viewChildren(ModalComponent);
  private readonly basicModal = viewChild.required<ModalComponent>('basicModal');
  private readonly personalModal = viewChild.required<ModalComponent>('personalModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  protected readonly errorModal = viewChild.required(FailureDialogComponent);
  private readonly smsVerification = viewChild.required(RegistrationSmsVerificationComponent);

  protected readonly accountFields = accountFields;
  protected readonly nameFields = nameFields;
  /** None until the server has said what there is to choose from. */
  protected readonly personFields = signal<FormField[] | undefined>(undefined);
  protected readonly registrationBasicForm = accountForm();
  protected readonly registrationPersonalForm = computed(() =>
    formOf([...nameFields, { kind: 'date', name: 'birth_date', label: '' }, ...(this.personFields() ?? [])]),
  );

  protected readonly showProtectionFacilitiesRead = signal(false);
  private readonly sender = new RegistrationSender();
  protected readonly isSending = this.sender.isSending.asReadonly();
  protected readonly smsVerificationEnabled = signal(false);
  protected readonly username = signal('');
  protected readonly site = operatorSite;
  private termsVersion?: string | number;
  private currentCountryCode = '';

  constructor() {
    closeForPlayers(() => !this.smsVerificationEnabled() && this.isAnyFrameVisible());
  }

  ngAfterViewInit(): void {
    this.read(this.registrationService.fetchRegistrationBasicFormOptions(), (options) => {
      // Nobody can accept terms that the server doesn't name.
      if (options.status === RegistrationStatus.openBasic && options.terms === undefined)
        return this.errorModal().open();
      this.termsVersion = options.terms;
      if (options.showProtectionFacilitiesRead) {
        this.registrationBasicForm.addControl('protection_facilities_read', consent());
        this.showProtectionFacilitiesRead.set(true);
      }
      this.openCorrectRegistrationStep(options.status, options);
    });
  }

  protected onBasicFormSubmit(): void {
    const form = this.registrationBasicForm;
    const request = this.registrationService.registerUserBasic({
      ...form.value,
      registration_product_type: ProductType.sportsbook,
      accepted_terms_version: this.termsVersion,
    });
    const find = () =>
      this.registrationService
        .fetchRegistrationBasicFormOptions()
        .pipe(map(({ status }) => status === RegistrationStatus.openPersonal || undefined));
    this.sender.send(form, request, { isDone: isAnything, find }).subscribe((result) => {
      if (result.state !== 'done') return this.explain(form, result);
      form.reset();
      this.basicModal().hide();
      this.openPersonalModal();
    });
  }

  protected onPersonalFormSubmit(): void {
    const form = this.registrationPersonalForm();
    const body = new FormData();
    for (const [name, value] of Object.entries(form.value)) body.append(name, String(value));
    body.append('registration_product_type', ProductType.sportsbook);
    const request = this.registrationService.registerUserPersonal(this.iovationService.extendFormData(body));
    const find = () => this.registrationService.fetchRegistrationPersonalFormOptions().pipe(map(registeredIn));
    this.sender.send(form, request, { isDone: isRegistered, find }).subscribe((result) => {
      if (result.state !== 'done') return this.explain(form, result);
      const { smsVerification, user } = result.answer;
      form.reset();
      this.personalModal().hide();
      const status = smsVerification === true ? RegistrationStatus.smsVerification : RegistrationStatus.openMail;
      this.openCorrectRegistrationStep(status, { user });
    });
  }

  protected onSmsVerificationCompleted(name: string): void {
    this.smsVerificationEnabled.set(true);
    this.username.set(name);
    this.successModal().show();
  }

  protected onSmsVerificationPhoneNumberChange(): void {
    this.openPersonalModal();
    this.smsVerification().hideModal();
  }

  protected onErrorModalClose(): void {
    // An empty dialog route would swallow the next tap on "Rejestracja".
    if (!this.smsVerification().isVisible() && !this.isAnyFrameVisible())
      void this.navigationService.navigateToClosedModal();
  }

  private openCorrectRegistrationStep(
    status: RegistrationStatus | undefined,
    { user }: { user?: { firstName?: string; lastName?: string } },
  ): void {
    if (status === RegistrationStatus.openBasic) this.basicModal().show();
    else if (status === RegistrationStatus.openPersonal) this.openPersonalModal();
    else if (status === RegistrationStatus.smsVerification) this.smsVerification().openModal();
    else if (status === RegistrationStatus.openMail) {
      this.username.set([user?.firstName, user?.lastName].filter(Boolean).join(' '));
      this.successModal().show();
    } else this.errorModal().open();
  }

  private openPersonalModal(): void {
    this.read(this.registrationService.fetchRegistrationPersonalFormOptions(), (options) => {
      const fields = personFields(options);
      if (!fields) return this.errorModal().open();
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

  private explain(form: FormGroup, result: Outcome<unknown>): void {
    const { rest, isShown } = this.sender.explain(form, result);
    if (!isShown) this.errorModal().open(rest);
  }

  private read<T>(answer: Observable<T>, next: (options: T) => void): void {
    answer.pipe(takeUntilDestroyed(this.destroyRef)).subscribe({
      next,
      error: (error: unknown) => this.errorModal().open(serverMessage(error)),
    });
  }

  private isAnyFrameVisible(): boolean {
    return this.frames().some((frame) => frame.visible());
  }
}

/** The server judges an empty box. */
const consent = () => new FormControl(false, Validators.required);

function accountForm(): FormGroup {
  const form: FormGroup = formOf(accountFields);
  form.addControl('accept_terms', consent());
  return form;
}
