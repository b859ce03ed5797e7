import { Service, effect, inject, signal, untracked } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { Subject } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { AppType } from '../../records/app.enums';
import type { RegistrationOptions } from '../../records/registration.model';
import { PlayerSession } from '../../session/player-session';
import type { SelectRequest } from '../../ui/forms/select-dialog.service';

export const { registrationFiveStepsTabs } = environment;

/** Sent beside the other values, as they came from the camera. */
export const documentSides = ['proof_of_identity_front', 'proof_of_identity_back'] as const;
const PASSWORDS = ['password', 'password_repeat'];

/** What the tabs have collected, by the names that the server knows. Keys keep the order in which they came. */
export type RegistrationData = Readonly<Record<string, unknown>>;

/**
 * What the five tabs share. It outlives the dialog, so that who closes it goes on where he was; a finished registration
 * and a login empty it.
 */
@Service()
export class RegistrationFiveStepsService {
  private readonly tapShield = inject(TapShieldService);
  readonly currentTab = signal<number>(registrationFiveStepsTabs.Basic);
  readonly showAlert = signal(false);
  readonly initialOptions = signal<Partial<RegistrationOptions>>({});
  readonly isSending = signal(false);
  /** A tab's form that has been sent: the page posts it. */
  readonly submitSubject = new Subject<FormGroup>();
  /** What is on screen, by tab. */
  readonly forms = new Map<number, FormGroup>();

  readonly registrationData = signal<RegistrationData>({});
  readonly files = new Map<string, File | null>();
  /** Opens again with an unfinished registration. */
  lastSelect?: SelectRequest;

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
    if (!form || this.isSending() || tab !== this.currentTab()) return;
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

  /** Puts back what was sent from this form before. */
  restore(form: FormGroup): void {
    for (const [name, control] of Object.entries(form.controls)) {
      const value = this.files.get(name) ?? this.registrationData()[name];
      if (value !== undefined && !PASSWORDS.includes(name)) control.setValue(value);
    }
  }

  forget(): void {
    this.registrationData.set({});
    this.files.clear();
    this.lastSelect = undefined;
    this.initialOptions.set({});
    this.showAlert.set(false);
    this.currentTab.set(registrationFiveStepsTabs.Basic);
  }

  private collect(values: RegistrationData): void {
    this.registrationData.update((before) => ({ ...before, ...values }));
  }
}
