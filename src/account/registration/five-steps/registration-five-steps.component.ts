import { type AfterViewInit, Component, DestroyRef, computed, effect, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';
import { BackbuttonService } from '../../../core/device/backbutton.service';
import type { Registered } from '../../../records/registration.model';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { showServerMessages } from '../../../ui/forms/server-messages';
import { closeWhenLoggedIn } from '../close-when-logged-in';
import { OwnRegistration } from '../own-registration.service';
import { RegistrationConfirmationComponent } from '../registration-confirmation.component';
import { RegistrationSender } from '../registration-sender';
import { shopDevice } from '../shop-device';
import { registrationBody } from './registration-body';
import { RegistrationFiveStepsInputsComponent } from './registration-five-steps-inputs.component';
import { RegistrationFiveStepsNavComponent } from './registration-five-steps-nav.component';
import { RegistrationFiveStepsService, registrationFiveStepsTabs } from './registration-five-steps.service';

type Messages = Readonly<Partial<Record<string, string>>>;

/**
 * Registration dialog with five tabs. After each tab, the server checks everything entered so far. The next tab opens
 * if the current one has no errors.
 */
@Component({
  selector: 'registration-button',
  imports: [
    ModalComponent,
    RegistrationConfirmationComponent,
    RegistrationFiveStepsInputsComponent,
    RegistrationFiveStepsNavComponent,
    RegistrationFiveStepsSelectModalComponent,
  ],
  providers: [OwnRegistration, RegistrationSender],
  templateUrl: './registration-five-steps.component.html',
  styleUrl: '../registration-dialog.css',
})
export class RegistrationButtonComponent implements AfterViewInit {
  private readonly state = inject(RegistrationFiveStepsService);
  private readonly registration = inject(OwnRegistration);
  private readonly destroyRef = inject(DestroyRef);

  private readonly registrationModal = viewChild.required<ModalComponent>('registrationModal');
  private readonly confirmation = viewChild.required(RegistrationConfirmationComponent);

  private readonly sender = inject(RegistrationSender);
  private readonly isShopDevice = shopDevice();

  /**
   * Whether the form is rendered. It is removed as soon as the account exists, so that the player's data doesn't stay
   * in it.
   */
  protected readonly isOpen = signal(false);

  constructor() {
    this.state.enter();
    this.state.submitSubject.pipe(takeUntilDestroyed()).subscribe((form) => void this.onSubmit(form));
    this.registration.ended$.pipe(takeUntilDestroyed()).subscribe(() => this.state.forget());
    closeWhenLoggedIn(() => this.isOpen() || this.confirmation().isAsking());
    const backbutton = inject(BackbuttonService);
    const canGoBack = computed(() => this.isOpen() && this.state.currentTab() > registrationFiveStepsTabs.Basic);
    effect((onClose) => {
      // On shop devices, the back button opens the previous tab. Closing the form would delete everything that the
      // customer has typed.
      if (!canGoBack() || !this.isShopDevice()) return;
      const layer = backbutton.subscribe(
        () => !this.sender.isSending() && this.state.show(this.state.currentTab() - 1),
      );
      onClose(() => layer.unsubscribe());
    });
    this.destroyRef.onDestroy(() => (this.isShopDevice() ? this.state.forget() : this.state.leave()));
  }

  ngAfterViewInit(): void {
    void this.registration.find('fiveTabs').then((found) => {
      if (found?.state !== 'done') return found && this.confirmation().fail();
      this.state.initialOptions.set(found.answer);
      this.confirmation().ask(found.answer);
    });
  }

  private async onSubmit(form: FormGroup): Promise<void> {
    const tab = this.state.currentTab();
    const body = registrationBody(this.state);
    this.state.forgetPasswords();
    this.registrationModal().clearMessages();
    const onAccepted = () => this.destroyRef.destroyed && !this.state.forms.size && this.state.forget();
    const result = await this.sender.send(form, () =>
      tab === registrationFiveStepsTabs.Login
        ? this.registration.sendLastTab(body, onAccepted)
        : this.registration.checkTab(body),
    );
    if (result?.state === 'done') this.onRegistered(result.answer);
    else if (result?.state === 'refused' && result.status) this.onRefused(tab, form, result.refusal);
    else if (result) this.confirmation().fail(result.message);
  }

  private onRegistered(answer: Registered): void {
    this.state.forget();
    this.isOpen.set(false);
    this.registrationModal().hide();
    this.confirmation().confirm(answer);
  }

  private onRefused(tab: number, form: FormGroup, refusal: object): void {
    const { whole: formError, others } = showServerMessages(form, refusal);
    if (formError) this.registrationModal().errorMessage.set(formError);
    if (formError || form.invalid) this.state.showAlert.set(true);
    else if (tab === registrationFiveStepsTabs.Login) this.showOnEarlierTabs(others);
    else this.state.show(tab + 1);
  }

  /** Opens the first tab that has an error. */
  private showOnEarlierTabs(messages: Messages): void {
    let first: number | undefined;
    for (const [tab, form] of this.state.forms) {
      const named = Object.entries(messages).filter(([name]) => form.controls[name]?.enabled);
      if (!named.length) continue;
      showServerMessages(form, { errors: Object.fromEntries(named) });
      first = Math.min(first ?? tab, tab);
    }
    if (first === undefined) return this.confirmation().fail(Object.values(messages)[0]);
    this.state.show(first);
    this.state.showAlert.set(true);
  }

  protected openRegistrationModal(): void {
    // Hides the alert bar, because the fields lost their error marks when the dialog was closed.
    this.state.showAlert.set(false);
    this.isOpen.set(true);
    this.registrationModal().show();
  }
}
