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

/** Pictures of the identity document, sent beside the other values as they came from the camera. */
export const documentSides = ['proof_of_identity_front', 'proof_of_identity_back'] as const;
export const consents = [
  'accept_terms',
  'agree_personal_data_process',
  'confirm_data_true',
  'confirm_bank_account_owner',
] as const;
/** Fields that the player has to fill in again each time the dialog opens. */
const NEVER_KEPT: readonly string[] = ['password', 'password_repeat', ...consents];

/** Milliseconds for which the typed values are kept after the registration dialog has closed. */
const KEPT_FOR = 5 * 60_000;

/**
 * The values that the registration's tabs have collected, by the server's names for them and in the order in which they
 * came.
 */
type RegistrationData = Readonly<Record<string, unknown>>;

/**
 * What the five tabs of a registration share. It is kept for a while after the dialog has closed, so that the player
 * can continue where he left off. Finishing the registration or logging in clears it.
 */
@Service()
export class RegistrationFiveStepsService {
  private readonly tapShield = inject(TapShieldService);
  readonly currentTab = signal<number>(registrationFiveStepsTabs.Basic);
  readonly showAlert = signal(false);
  readonly initialOptions = signal<Partial<RegistrationOptions>>({});
  /** Emits a tab's form when the player sends it: the dialog passes it on to the server. */
  readonly submitSubject = new Subject<FormGroup>();
  /** The forms of the open dialog, by tab. */
  readonly forms = new Map<number, FormGroup>();

  readonly registrationData = signal<RegistrationData>({});
  readonly files = new Map<string, File | null>();
  /** What the player typed in earlier registration dialogs, sent or not. The next dialog opens with these values. */
  private typed: RegistrationData = {};
  private keptUntil = Infinity;
  private end?: ReturnType<typeof setTimeout>;

  constructor() {
    // A login clears the form, except at a terminal: it renews its own login while a customer types. There the form is
    // cleared when the dialog closes.
    if (config.app === AppType.terminal) return;
    const { player } = inject(PlayerSession);
    effect(() => {
      if (player()) untracked(() => this.forget());
    });
  }

  submit(tab: number, values: RegistrationData): void {
    const form = this.forms.get(tab);
    // The second tap of a double tap may still come from the tab that the first tap has left.
    if (!form || tab !== this.currentTab()) return;
    this.showAlert.set(false);
    if (tab !== registrationFiveStepsTabs.Login) this.forceCompleteOnLastTab();
    this.collect(values);
    this.submitSubject.next(form);
  }

  show(tab: number): void {
    if (tab === this.currentTab()) return;
    // The next tab's buttons appear where this one's were: a second tap must not reach them.
    this.tapShield.raise();
    this.currentTab.set(tab);
  }

  /**
   * Leaves the password empty until the last tab: without one the server only checks the values, and opens no account.
   */
  forceCompleteOnLastTab(): void {
    this.collect({ password: '' });
  }

  /** Forgets the passwords once they are sent: only the fields into which they were typed keep them. */
  forgetPasswords(): void {
    this.collect({ password: '', password_repeat: '' });
  }

  /**
   * Called when the dialog opens. What was typed too long ago is forgotten here, too, as the timer for that pauses
   * while a phone sleeps.
   */
  enter(): void {
    clearTimeout(this.end);
    if (Date.now() >= this.keptUntil) this.forget();
    this.keptUntil = Infinity;
  }

  /** The dialog has closed: what was typed is kept for a while. */
  leave(): void {
    this.keptUntil = Date.now() + KEPT_FOR;
    this.end = setTimeout(() => this.forget(), KEPT_FOR);
  }

  /** Fills a tab's form with what was typed there before. */
  open(tab: number, form: FormGroup): void {
    for (const [name, value] of Object.entries(this.typed)) form.controls[name]?.setValue(value);
    this.forms.set(tab, form);
  }

  close(tab: number, form: FormGroup): void {
    // The registration was forgotten meanwhile: what its fields still hold isn't kept.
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
