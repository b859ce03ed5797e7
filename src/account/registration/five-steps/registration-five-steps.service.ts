import { Service, effect, inject, signal, untracked } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { Subject } from 'rxjs';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { AppType } from '../../../records/app.enums';
import type { RegistrationOptions } from '../../../records/registration.model';
import { PlayerSession } from '../../../session/player-session';

export const { registrationFiveStepsTabs } = environment;

/** Names of the form fields for pictures of the identity document. */
export const documentSides = ['proof_of_identity_front', 'proof_of_identity_back'] as const;
export const consents = [
  'accept_terms',
  'agree_personal_data_process',
  'confirm_data_true',
  'confirm_bank_account_owner',
] as const;
/** Fields that the player has to fill in again when the dialog is reopened. */
const NEVER_KEPT: readonly string[] = ['password', 'password_repeat', ...consents];

/** Milliseconds for which the typed values are kept after the dialog has closed. */
const KEPT_FOR = 5 * 60_000;

/** Values from all tabs of the registration, by the server's field names. */
type RegistrationData = Readonly<Record<string, unknown>>;

/**
 * Data shared by the five tabs of a registration. After the dialog has closed, the data are kept for a while, so that
 * the player can continue.
 */
@Service()
export class RegistrationFiveStepsService {
  private readonly tapShield = inject(TapShieldService);
  readonly currentTab = signal<number>(registrationFiveStepsTabs.Basic);
  readonly showAlert = signal(false);
  readonly initialOptions = signal<Partial<RegistrationOptions>>({});
  /** Emits the form of a tab when the player submits it. The dialog then sends it to the server. */
  readonly submitSubject = new Subject<FormGroup>();
  /** The open dialog's forms, one for each of its tabs. */
  readonly forms = new Map<number, FormGroup>();

  readonly registrationData = signal<RegistrationData>({});
  readonly files = new Map<string, File | null>();
  /**
   * What the player has typed in earlier dialogs, even if it was never sent. The next dialog starts with these values.
   */
  private typed: RegistrationData = {};
  private keptUntil = Infinity;
  private end?: ReturnType<typeof setTimeout>;

  constructor() {
    // At a terminal, a login must not delete what has been typed. The terminal also logs into its own account, and a
    // customer may already be typing when that login succeeds. What he has typed is deleted when the registration
    // dialog closes.
    if (config.app === AppType.terminal) return;
    const { player } = inject(PlayerSession);
    effect(() => {
      if (player()) untracked(() => this.forget());
    });
  }

  submit(tab: number, values: RegistrationData): void {
    const form = this.forms.get(tab);
    if (!form || tab !== this.currentTab()) return;
    this.showAlert.set(false);
    if (tab !== registrationFiveStepsTabs.Login) this.forceCompleteOnLastTab();
    this.collect(values);
    this.submitSubject.next(form);
  }

  show(tab: number): void {
    if (tab === this.currentTab()) return;
    // The next tab's buttons appear in the same place. The second tap of a double tap must not hit them.
    this.tapShield.raise();
    this.currentTab.set(tab);
  }

  /**
   * Makes every tab before the last one send an empty password. Without a password, the server checks the values but
   * doesn't open an account.
   */
  forceCompleteOnLastTab(): void {
    this.collect({ password: '' });
  }

  /** Deletes the passwords from the shared data after sending. They then exist only in the form fields. */
  forgetPasswords(): void {
    this.collect({ password: '', password_repeat: '' });
  }

  /**
   * Called when the dialog opens. Deletes outdated values here, too, because the timer for that pauses while a phone
   * sleeps.
   */
  enter(): void {
    clearTimeout(this.end);
    if (Date.now() >= this.keptUntil) this.forget();
    this.keptUntil = Infinity;
  }

  /** Called when the dialog closes. Keeps the typed values for a while. */
  leave(): void {
    this.keptUntil = Date.now() + KEPT_FOR;
    this.end = setTimeout(() => this.forget(), KEPT_FOR);
  }

  /** Fills the form of a tab with the values typed earlier. */
  open(tab: number, form: FormGroup): void {
    for (const [name, value] of Object.entries(this.typed)) form.controls[name]?.setValue(value);
    this.forms.set(tab, form);
  }

  close(tab: number, form: FormGroup): void {
    // `delete` returns false if `forget` has already removed the form. In that case, the typed personal data must not
    // be stored again.
    if (!this.forms.delete(tab)) return;
    const values = Object.entries(form.getRawValue()).filter(([name]) => !NEVER_KEPT.includes(name));
    this.typed = { ...this.typed, ...Object.fromEntries(values) };
  }

  forget(): void {
    this.registrationData.set({});
    this.files.clear();
    this.forms.clear();
    this.typed = {};
    this.initialOptions.set({});
    this.showAlert.set(false);
    this.currentTab.set(registrationFiveStepsTabs.Basic);
  }

  private collect(values: RegistrationData): void {
    this.registrationData.update((before) => ({ ...before, ...values }));
  }
}
