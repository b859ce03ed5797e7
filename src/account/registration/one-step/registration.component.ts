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
import { format, isValid, parse } from 'date-fns';
import { type Observable, catchError, finalize, map, of, switchMap } from 'rxjs';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { RegistrationDocuments, RegistrationStatus } from '../../../records/account.enums';
import { ProductType } from '../../../records/app.enums';
import type { RegistrationOptionsAnswer } from '../../../records/registration.model';
import { CommonModalService } from '../../../core/messages/common-modal.service';
import { type Outcome, outcome } from '../../../core/requests/command';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { MISSING_TEXT } from '../../../ui/forms/field-message.component';
import { showFirstMark } from '../../../ui/forms/first-mark';
import { pauseForm } from '../../../ui/forms/form-field';
import { FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { showServerMessages } from '../../../ui/forms/server-messages';
import { PersonalDataControllerMessageComponent } from '../../general-data-protection-regulation/personal-data-controller-message.component';
import { DataProtectionDeclarationComponent } from '../data-protection-declaration.component';
import { DataUseNoteComponent } from '../data-use-note.component';
import { REGISTRATION_FAILED } from '../registration-error.component';
import { UPLOAD_LIMIT } from '../registration.service';
import { FIXED, registrationSections } from './registration.fields';

const BACK = 'proof_of_identity_back';
const CONSENTS = ['accept_terms', 'confirm_data_true', 'confirm_bank_account_owner'];

/** Opens an account with one long form. */
@Component({
  selector: 'registration-button',
  imports: [
    ReactiveFormsModule,
    DataProtectionDeclarationComponent,
    DataUseNoteComponent,
    FormFieldsComponent,
    ModalComponent,
    PersonalDataControllerMessageComponent,
    RegistrationFiveStepsCustomCheckboxComponent,
    RegistrationFiveStepsSelectModalComponent,
  ],
  providers: [{ provide: MISSING_TEXT, useValue: 'Wymagane' }],
  templateUrl: './registration.component.html',
  styleUrl: '../registration-dialog.css',
})
export class RegistrationComponent implements AfterViewInit {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly commonModalService = inject(CommonModalService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly registrationModal = viewChild.required<ModalComponent>('registrationModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');

  private readonly initialOptions = signal<Partial<RegistrationOptionsAnswer> | undefined>(undefined);
  private readonly documentKind = signal('');
  private readonly allSections = computed(() => registrationSections(this.initialOptions() ?? {}));
  /** Passports have all on one page. */
  protected readonly sections = computed(() => {
    if (this.documentKind() !== RegistrationDocuments.passport) return this.allSections();
    return this.allSections().map(({ title, fields }) => ({
      title,
      fields: fields.filter(({ name }) => name !== BACK),
    }));
  });
  protected readonly registrationForm = signal<FormGroup | undefined>(undefined);
  protected readonly isMessageExpanded = signal(false);
  protected readonly isSending = signal(false);

  private readonly siteUrl = `${environment.gatewaysUrl.cms}${config.locale}/`;
  protected readonly site = new URL(environment.gatewaysUrl.cms, document.baseURI).host;
  protected readonly termsAndConditionsUrl = this.siteUrl + environment.cms.termsAndConditionsUrl;
  protected readonly privacyPolicyUrl = this.siteUrl + environment.cms.privacyPolicyUrl;

  ngAfterViewInit(): void {
    this.readOptions().subscribe({
      next: (options) => {
        if (options?.status === RegistrationStatus.openMail) return this.openSuccessModal();
        this.initialOptions.set(options ?? {});
        this.registrationForm.set(this.createForm());
        this.registrationModal().show();
      },
      // Takes this dialog's place, so the next tap on "Rejestracja" tries again.
      error: () => this.commonModalService.error({ message: REGISTRATION_FAILED }),
    });
  }

  protected onSubmit(form: FormGroup): void {
    if (this.isSending()) return;
    const body = this.bodyOf(form);
    this.registrationModal().clearMessages();
    form.markAllAsDirty();
    const open = pauseForm(form);
    this.isSending.set(true);
    this.authorizationService
      .registerUser(body)
      .pipe(
        outcome({ isDone: isAnything, limit: UPLOAD_LIMIT }),
        switchMap((result) => (result.state === 'unknown' ? this.askWhetherRegistered() : of(result))),
        finalize(() => this.isSending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((result) => {
        open();
        if (result.state === 'done') return this.openSuccessModal();
        const { whole } = result.state === 'refused' ? showServerMessages(form, result.refusal) : {};
        if (whole || result.state === 'unknown')
          this.registrationModal().errorMessage.set(whole ?? REGISTRATION_FAILED);
        afterNextRender(() => showFirstMark(this.element.querySelector('form')!), { injector: this.injector });
      });
  }

  private createForm(): FormGroup {
    const form: FormGroup = formOf(this.allSections().flatMap(({ fields }) => fields));
    for (const name of CONSENTS) form.addControl(name, new FormControl('', Validators.requiredTrue));
    const { proof_of_identity_type: kind, [BACK]: back } = form.controls;
    kind!.valueChanges.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((value: string) => {
      if (value === this.documentKind()) return;
      this.documentKind.set(value);
      if (value === RegistrationDocuments.passport) back!.disable();
      else back!.enable();
    });
    return form;
  }

  private bodyOf(form: FormGroup): FormData {
    const body = new FormData();
    const files: [string, File][] = [];
    const add = (name: string, value: unknown) => body.append(name, String(value ?? ''));
    for (const [name, value] of Object.entries({ ...FIXED, ...form.getRawValue() })) {
      if (value instanceof File) files.push([name, value]);
      else if (form.controls[name]?.enabled !== false) add(name, name === 'birth_date' ? transformDate(value) : value);
      if (name === 'email') add('email_repeat', value);
    }
    body.append('registration_product_type', ProductType.sportsbook);
    add('accepted_terms_version', this.initialOptions()?.terms);
    for (const [name, file] of files) body.append(name, file, file.name);
    return body;
  }

  private openSuccessModal(): void {
    this.registrationForm.set(undefined);
    this.successModal().show();
    this.registrationModal().hide();
  }

  private readOptions(): Observable<RegistrationOptionsAnswer | null> {
    return this.authorizationService
      .getRegisterInputOptions<RegistrationOptionsAnswer | null>()
      .pipe(takeUntilDestroyed(this.destroyRef));
  }

  /** After a lost answer the account may be there all the same. */
  private askWhetherRegistered(): Observable<Outcome<unknown>> {
    return this.readOptions().pipe(
      map((options) => options?.status === RegistrationStatus.openMail),
      catchError(() => of(false)),
      map((isDone) => (isDone ? { state: 'done', answer: undefined } : { state: 'unknown' })),
    );
  }
}

/** The server's order of a date; it words itself what can't be read. */
function transformDate(text: unknown): string {
  const date = parse(String(text), 'dd.MM.yyyy', new Date());
  return isValid(date) ? format(date, 'yyyy-MM-dd') : 'Invalid date';
}

const isAnything = (_body: unknown): _body is unknown => true;
