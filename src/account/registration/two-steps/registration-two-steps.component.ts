import {
  type AfterViewInit,
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, type FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { type Observable, catchError, finalize, map, of, switchMap } from 'rxjs';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { RegistrationStatus } from '../../../records/account.enums';
import { ProductType } from '../../../records/app.enums';
import type { CamelCased, RegistrationAnswer, RegistrationOptions } from '../../../records/registration.model';
import { type Outcome, outcome } from '../../../core/requests/command';
import { IovationService } from '../../../core/requests/iovation.service';
import { UnderscoreToCamelCaseService } from '../../../core/requests/underscore-to-camel-case.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { MISSING_TEXT } from '../../../ui/forms/field-message.component';
import { showFirstMark } from '../../../ui/forms/first-mark';
import { pauseForm } from '../../../ui/forms/form-field';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { SERVER_SIDE, serverMessage, showServerMessages } from '../../../ui/forms/server-messages';
import { PersonalDataControllerMessageComponent } from '../../general-data-protection-regulation/personal-data-controller-message.component';
import { DataProtectionDeclarationComponent } from '../data-protection-declaration.component';
import { DataUseNoteComponent } from '../data-use-note.component';
import { withCallingCode } from '../phone-codes';
import { RegistrationErrorComponent } from '../registration-error.component';
import { RegistrationSmsVerificationComponent } from '../registration-sms-verification.component';
import { RegistrationService } from '../registration.service';
import { RegistrationBirthdateInputComponent } from './registration-birthdate-input.component';
import { accountFields, listsOf, nameFields, personFields } from './registration-two-steps.fields';

type Answer = CamelCased<RegistrationAnswer>;

/** Opens an account in two steps: the login first, then the person. */
@Component({
  selector: 'registration-two-steps',
  imports: [
    ReactiveFormsModule,
    DataProtectionDeclarationComponent,
    DataUseNoteComponent,
    FormFieldsComponent,
    ModalComponent,
    PersonalDataControllerMessageComponent,
    RegistrationBirthdateInputComponent,
    RegistrationErrorComponent,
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
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);
  private readonly camelCase = inject(UnderscoreToCamelCaseService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  private readonly basicModal = viewChild.required<ModalComponent>('basicModal');
  private readonly personalModal = viewChild.required<ModalComponent>('personalModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  protected readonly errorModal = viewChild.required(RegistrationErrorComponent);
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
  protected readonly isGDPRMessageExpanded = signal(false);
  protected readonly isSending = signal(false);
  protected readonly smsVerificationEnabled = signal(false);
  protected readonly username = signal('');
  protected readonly cms = {
    terms: `${environment.gatewaysUrl.cms}${config.locale}/${environment.cms.termsAndConditionsUrl}`,
    privacyPolicy: `${environment.gatewaysUrl.cms}${config.locale}/${environment.cms.privacyPolicyUrl}`,
  };
  protected readonly site = new URL(environment.gatewaysUrl.cms, document.baseURI).host;
  private termsVersion?: string | number;
  private currentCountryCode = '';

  constructor() {
    // However the dialog is left, the code has logged the player in.
    this.destroyRef.onDestroy(() => {
      if (this.smsVerificationEnabled()) this.authorizationService.refreshSession();
    });
  }

  ngAfterViewInit(): void {
    this.read(this.registrationService.fetchRegistrationBasicFormOptions(), (options) => {
      this.termsVersion = options.terms;
      if (options.showProtectionFacilitiesRead) {
        this.registrationBasicForm.addControl('protection_facilities_read', consent());
        this.showProtectionFacilitiesRead.set(true);
      }
      this.openCorrectRegistrationStep(options.status, options);
    });
  }

  protected onBasicFormSubmit(): void {
    const record = {
      ...this.registrationBasicForm.value,
      registration_product_type: ProductType.sportsbook,
      accepted_terms_version: this.termsVersion,
    };
    // Sent again after a lost answer, the same data are taken again.
    const answer = this.registrationService.registerUserBasic(record).pipe(outcome({ isDone: isAnything }));
    this.send(this.registrationBasicForm, answer, () => {
      this.basicModal().hide();
      this.openPersonalModal();
    });
  }

  protected onPersonalFormSubmit(): void {
    const form = this.registrationPersonalForm();
    const body = new FormData();
    for (const [name, value] of Object.entries(form.value)) body.append(name, String(value));
    body.append('registration_product_type', ProductType.sportsbook);
    const answer = this.registrationService.registerUserPersonal(this.iovationService.extendFormData(body)).pipe(
      outcome({ isDone: isRecord }),
      switchMap((result) => (result.state === 'unknown' ? this.askWhetherRegistered() : of(result))),
    );
    this.send(form, answer, ({ smsVerification, user }) => {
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
    const frames = [this.basicModal(), this.personalModal(), this.successModal()];
    // An empty dialog route would swallow the next tap on "Rejestracja".
    if (!this.smsVerification().isVisible() && !frames.some((frame) => frame.visible()))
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
      const lists = listsOf(options);
      if (!lists) return this.errorModal().open();
      this.personFields.set(personFields(lists));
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

  private send<T>(form: FormGroup, answer: Observable<Outcome<T>>, onDone: (answer: T) => void): void {
    if (this.isSending()) return;
    form.markAllAsDirty();
    const open = pauseForm(form);
    this.isSending.set(true);
    answer
      .pipe(
        finalize(() => this.isSending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((result) => {
        open();
        if (result.state === 'done') {
          form.reset();
          return onDone(result.answer);
        }
        if (result.state === 'unknown') return this.errorModal().open();
        const { rest } = showServerMessages(form, result.refusal);
        const isShown = Object.values(form.controls).some((control) => control.hasError(SERVER_SIDE));
        if (!isShown) return this.errorModal().open(rest);
        afterNextRender(() => showFirstMark(this.element), { injector: this.injector });
      });
  }

  private read<T>(answer: Observable<T>, next: (options: T) => void): void {
    answer.pipe(takeUntilDestroyed(this.destroyRef)).subscribe({
      next,
      error: (error: unknown) => this.errorModal().open(serverMessage(error)),
    });
  }

  /** After a lost answer the account may be there all the same. */
  private askWhetherRegistered(): Observable<Outcome<Answer>> {
    return this.registrationService.fetchRegistrationPersonalFormOptions().pipe(
      map(({ status, user }): Outcome<Answer> => {
        const smsVerification = status === RegistrationStatus.smsVerification;
        if (!smsVerification && status !== RegistrationStatus.openMail) return { state: 'unknown' };
        return { state: 'done', answer: { smsVerification, user: user as Answer['user'] } };
      }),
      catchError(() => of<Outcome<Answer>>({ state: 'unknown' })),
    );
  }
}

/** The server judges an empty box. */
const consent = () => new FormControl(false, Validators.required);

function accountForm(): FormGroup {
  const form: FormGroup = formOf(accountFields);
  form.addControl('accept_terms', consent());
  return form;
}

const isAnything = (_body: unknown): _body is unknown => true;
const isRecord = (body: unknown): body is Answer => typeof body === 'object' && body !== null && !Array.isArray(body);
