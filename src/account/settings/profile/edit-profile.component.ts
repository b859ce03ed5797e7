import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type FormControl, type FormGroup, ReactiveFormsModule } from '@angular/forms';
import { EMPTY, type Observable, catchError, forkJoin, map, switchMap } from 'rxjs';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { requireFields } from '../../../core/requests/require-fields';
import { reading } from '../../../core/requests/loaded';
import { tidyCode } from '../../../core/text/typed-code';
import { environment } from '../../../environments/environment';
import { type EditableProfile, gdprConsents } from '../../../records/profile.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands } from '../../../session/commands';
import { PlayerSession } from '../../../session/player-session';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { pauseForm } from '../../../ui/forms/form-field';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { SERVER_SIDE, showServerMessages } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';
import { ContactConsentWordsComponent } from '../../data-protection/contact-consent-words.component';
import { DataProtectionDeclarationComponent } from '../../data-protection/data-protection-declaration.component';
import { PersonalDataControllerMessageComponent } from '../../data-protection/personal-data-controller-message.component';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { textField } from '../../registration/registration.fields';
import { TelephoneCheck } from './telephone-check';

const [MASTER, ...CHANNELS] = gdprConsents;
const ADDRESS = ['address_1', 'address_2', 'city', 'postal_code'] as const;
const PERSONAL = [...ADDRESS, 'telephone'] as const;

@Component({
  selector: 'edit-profile',
  imports: [
    ContactConsentWordsComponent,
    DataProtectionDeclarationComponent,
    FeedbackModalComponent,
    FormFieldsComponent,
    LoadingStateComponent,
    PersonalDataControllerMessageComponent,
    ReactiveFormsModule,
    RegistrationFiveStepsCustomCheckboxComponent,
    RegistrationFiveStepsSelectModalComponent,
    TapOnceDirective,
  ],
  providers: [TelephoneCheck],
  templateUrl: './edit-profile.component.html',
  styleUrl: '../../pages/page.css',
})
export class EditProfileComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  protected readonly telephone = inject(TelephoneCheck);
  protected readonly changes = commands();

  protected readonly privacyPolicyUrl = environment.gatewaysUrl.cms + environment.cms.privacyPolicyUrl;
  protected readonly consents = [
    { name: MASTER, label: 'Zgadzam się na przetwarzanie moich danych osobowych' },
    { name: 'gdpr_email_contact', label: 'Zgadzam się na otrzymywanie poczty elektronicznej' },
    { name: 'gdpr_sms_contact', label: 'Zgadzam się na otrzymywanie wiadomości sms' },
    { name: 'gdpr_web_notifications', label: 'Zgadzam się na otrzymywanie notyfikacji internetowych' },
    { name: 'gdpr_phone_contact', label: 'Zgadzam się na kontakt telefoniczny' },
  ] as const;

  protected readonly opened = reading({
    read: () =>
      forkJoin({
        smsVerificationEnabled: this.authorizationService.isSmsVerificationEnabled(),
        profile: this.readProfile(),
      }),
  });
  private readonly fields = computed(() => fieldsOf(this.opened.value()?.profile));
  protected readonly form = computed(() => formWithConsents(this.fields(), this.opened.value()?.profile));
  /** The form's fields in three groups: those before the SMS code, the code itself, and those after it. */
  protected readonly groups = computed(() => {
    const code = this.fields().findIndex(({ name }) => name === 'sms_code');
    return [this.fields().slice(0, code), this.fields().slice(code, code + 1), this.fields().slice(code + 1)] as const;
  });

  constructor() {
    effect(() => {
      const opened = this.opened.value();
      const telephone = this.form().controls['telephone'] as FormControl;
      if (opened) untracked(() => this.telephone.start(telephone, opened.smsVerificationEnabled));
    });
    // If the player reopens this page while his last change is still being saved, the form shows the old values. Once
    // the change is saved, the form is updated, so that he doesn't send the old values again and undo the change.
    inject(PlayerSession)
      .reloadOpenPages$.pipe(
        switchMap(() => this.readProfile().pipe(catchError(() => EMPTY))),
        takeUntilDestroyed(),
      )
      .subscribe((profile) => this.takeSaved(profile));
  }

  protected onLeave({ target }: FocusEvent): void {
    if ((target as HTMLInputElement).name === 'telephone') this.telephone.onPhoneInputChange();
  }

  protected sendCodeAgain(): void {
    this.form().controls['sms_code']!.setValue('');
    this.telephone.sendAgain();
  }

  async onSubmit(): Promise<void> {
    const profile = this.opened.value()?.profile;
    if (!profile || this.changes.isSending()) return;
    const form = this.form();
    // The Enter key submits the form without leaving the telephone field, so a changed number may not have been noticed
    // yet.
    const isCodeWanted = this.telephone.onPhoneInputChange();
    if (isCodeWanted && !form.controls['sms_code']!.value) return this.showField('[name="sms_code"]');
    form.markAllAsDirty();
    const record = this.recordOf(profile, form);
    const reopen = pauseForm(form);
    const result = await this.changes.send(this.authorizationService.editProfile(record), {
      checkOutcome: () => this.isSaved(record),
    });
    reopen();
    if (!result) return;
    if (result.state === 'done') {
      form.controls['sms_code']!.setValue('');
      this.telephone.keep();
      this.feedback().show({ title: 'Zmiana zakończona sukcesem', lines: ['Dane zostały pomyślnie zapisane.'] });
    } else if (result.state === 'refused') this.showRefusal(form, result.refusal);
    else this.feedback().show({ isError: true, lines: [result.message] });
  }

  /** Fills in the saved values, except in fields that the player has changed. */
  private takeSaved(profile: EditableProfile): void {
    const saved = formWithConsents(fieldsOf(profile), profile).getRawValue() as Record<string, unknown>;
    const { controls } = this.form();
    for (const [name, control] of Object.entries(controls)) if (control.pristine) control.setValue(saved[name]);
    if (controls['telephone']!.pristine) this.telephone.keep();
  }

  private recordOf(profile: EditableProfile, form: FormGroup): object {
    const values = form.getRawValue() as Record<string, string | boolean>;
    const { personal } = profile;
    return {
      ...profile,
      personal: {
        ...personal,
        ...Object.fromEntries(PERSONAL.map((name) => [name, String(values[name]).trim()])),
        sms_code: tidyCode(String(values['sms_code'])) || personal.sms_code,
        edit_client_ref: this.telephone.clientReference ?? personal.edit_client_ref,
      },
      language: values['language'],
      // If a consent is missing from the request, the server treats it as withdrawn.
      ...Object.fromEntries(gdprConsents.map((name) => [name, values[name] ? 1 : undefined])),
    };
  }

  private isSaved(sent: object): Observable<boolean> {
    return this.readProfile().pipe(map((profile) => contentsOf(profile) === contentsOf(sent as EditableProfile)));
  }

  private readProfile(): Observable<EditableProfile> {
    return this.authorizationService.getProfile().pipe(requireFields('personal'));
  }

  private showRefusal(form: FormGroup, refusal: object): void {
    const { rest } = showServerMessages(form, refusal, { choose: (texts) => texts.join(',') });
    const hasMessage = (name: string) => !!form.controls[name]?.hasError(SERVER_SIDE);
    if (hasMessage('telephone')) {
      form.controls['sms_code']!.setValue('');
      this.telephone.forget();
    } else if (hasMessage('sms_code')) this.telephone.handleRefusal();
    if (rest || !Object.keys(form.controls).some(hasMessage))
      this.snackbarService.show({ content: rest ?? SnackContentEnum.CONNECTION_PROBLEM });
    this.showField('.is-alerted input');
  }

  /** Focuses a field and scrolls to it, because the submit button is far below. */
  private showField(selector: string): void {
    const show = () => {
      const field = this.element.querySelector<HTMLElement>(selector);
      field?.focus({ preventScroll: true });
      field?.scrollIntoView({ block: 'center' });
    };
    afterNextRender(show, { injector: this.injector });
  }
}

const fieldsOf = (profile?: EditableProfile): FormField[] => {
  const { personal, languages = [], language } = profile ?? {};
  const text = (name: (typeof PERSONAL)[number] | 'sms_code', label: string, more: object = {}) =>
    textField(name, label, { isOptional: true, value: personal?.[name] ?? '', ...more });
  return [
    text('address_1', 'Adres 1'),
    text('address_2', 'Adres 2'),
    text('city', 'Miasto'),
    text('postal_code', 'Kod pocztowy'),
    text('telephone', 'Telefon'),
    text('sms_code', 'Kod z SMS', { inputMode: 'numeric', autocomplete: 'one-time-code' }),
    { kind: 'select', name: 'language', label: 'Język', title: 'Język', options: languages, value: language },
  ];
};

function formWithConsents(fields: FormField[], profile?: EditableProfile): FormGroup {
  const consents = gdprConsents.map((name) => ({ name, label: '', value: !!profile?.[name], isOptional: true }));
  const form = formOf([...fields, ...consents]);
  const channels = CHANNELS.map((name) => form.controls[name]!);
  const master = form.controls[MASTER]!;
  if (!master.value) for (const channel of channels) channel.disable();
  master.valueChanges.subscribe((isGiven: boolean) => {
    // Disabling the form also triggers this listener. Without this check, the listener would enable checkboxes, and
    // Angular would treat the whole form as enabled.
    if (form.disabled) return;
    for (const channel of channels) {
      if (isGiven) channel.enable();
      else {
        channel.setValue(false);
        channel.disable();
      }
    }
  });
  return form;
}

/**
 * Reduces a telephone number to its digits without the Polish calling code. The server may store it with or without
 * that code.
 */
const bareNumber = (telephone: string): string => telephone.replace(/\D/g, '').replace(/^(00)?48(?=\d{9}$)/, '');

/**
 * Returns a profile as text, to compare the saved profile with the one that was sent. Spaces are ignored, because the
 * server may change them.
 */
const contentsOf = (profile: EditableProfile): string =>
  JSON.stringify([
    ...ADDRESS.map((name) => (profile.personal[name] ?? '').replace(/\s/g, '')),
    bareNumber(profile.personal.telephone ?? ''),
    profile.language,
    ...gdprConsents.map((name) => !!profile[name]),
  ]);
