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

/** Sent beside the other values, as they came from the camera. */
export const documentSides = ['proof_of_identity_front', 'proof_of_identity_back'] as const;
export const consents = [
  'accept_terms',
  'agree_personal_data_process',
  'confirm_data_true',
  'confirm_bank_account_owner',
] as const;
/** Typed and ticked anew in every dialog. */
const NEVER_KEPT: readonly string[] = ['password', 'password_repeat', ...consents];

/** How long a closed form waits for the one who has filled it in. */
const KEPT_FOR = 5 * 60_000;

/** What the tabs have collected, by the names that the server knows. Keys keep the order in which they came. */
type RegistrationData = Readonly<Record<string, unknown>>;

/**
 * What the five tabs share. It outlives the dialog for a while, so that who closes it goes on where he was; a finished
 * registration and a login empty it.
 */
@Service()
export class RegistrationFiveStepsService {
  private readonly tapShield = inject(TapShieldService);
  readonly currentTab = signal<number>(registrationFiveStepsTabs.Basic);
  readonly showAlert = signal(false);
  readonly initialOptions = signal<Partial<RegistrationOptions>>({});
  /** A tab's form that has been sent: the page posts it. */
  readonly submitSubject = new Subject<FormGroup>();
  /** What is on screen, by tab. */
  readonly forms = new Map<number, FormGroup>();

  readonly registrationData = signal<RegistrationData>({});
  readonly files = new Map<string, File | null>();
  /** For the fields of the next dialog, sent or not. */
  private typed: RegistrationData = {};
  private keptUntil = Infinity;
  private end?: ReturnType<typeof setTimeout>;

  constructor() {
    // A terminal renews its own login while a customer types; there the closed dialog has forgotten all by itself.
    if (config.app === AppType.terminal) return;
    const { player } = inject(PlayerSession);
    effect(() => {
      if (player()) untracked(() => this.forget());
    });
  }

  submit(tab: number, values: RegistrationData): void {
    const form = this.forms.get(tab);
    // A second press may come before the tab that it was meant for has left the screen.
    if (!form || tab !== this.currentTab()) return;
    this.showAlert.set(false);
    if (tab !== registrationFiveStepsTabs.Login) this.forceCompleteOnLastTab();
    this.collect(values);
    this.submitSubject.next(form);
  }

  show(tab: number): void {
    if (tab === this.currentTab()) return;
    // The next tab's keys stand where this one's were.
    this.tapShield.raise();
    this.currentTab.set(tab);
  }

  /** The server completes no registration without a password: it only checks what there is. */
  forceCompleteOnLastTab(): void {
    this.collect({ password: '' });
  }

  /** Only the fields that they are typed into keep them once they are sent. */
  forgetPasswords(): void {
    this.collect({ password: '', password_repeat: '' });
  }

  /** The dialog opens. A phone that slept has missed the end of the time. */
  enter(): void {
    clearTimeout(this.end);
    if (Date.now() >= this.keptUntil) this.forget();
    this.keptUntil = Infinity;
  }

  /** The dialog has closed. */
  leave(): void {
    this.keptUntil = Date.now() + KEPT_FOR;
    this.end = setTimeout(() => this.forget(), KEPT_FOR);
  }

  /** Puts a tab's form on the screen with what it held before. */
  open(tab: number, form: FormGroup): void {
    for (const [name, value] of Object.entries(this.typed)) form.controls[name]?.setValue(value);
    this.forms.set(tab, form);
  }

  close(tab: number, form: FormGroup): void {
    // Everything has been forgotten meanwhile.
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
