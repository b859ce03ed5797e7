/*
 * Runs the registration dialog from the first request to the success message. The options request
 * decides whether the form opens or the account is already there. After that a tab's form arrives
 * through the service's submitSubject, is posted with all the collected data, and the answer
 * either finishes the registration, moves on a tab or marks what is wrong. The collected values,
 * the current tab and the last select live in the service, so this component can be destroyed and
 * opened again without losing them.
 */
import {
  type AfterViewInit,
  Component,
  DestroyRef,
  Injector,
  afterNextRender,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';
import { type Observable, map, of } from 'rxjs';
import { config } from '../../environments/config';
import { RegistrationStatus } from '../../records/account.enums';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { SelectDialogService } from '../../ui/forms/select-dialog.service';
import { RegistrationFiveStepsSelectModalComponent } from '../../ui/forms/select-modal.component';
import { showServerMessages } from '../../ui/forms/server-messages';
import { closeForPlayers } from '../registration/close-for-players';
import {
  type Registered,
  RegistrationSender,
  UNKNOWN_REGISTRATION,
  isRegistered,
  registeredIn,
} from '../registration/registration-sender';
import { RegistrationSmsVerificationComponent } from '../registration/registration-sms-verification.component';
import { RegistrationService, UPLOAD_LIMIT } from '../registration/registration.service';
import { FailureDialogComponent } from '../user-manager/failure-dialog.component';
import { registrationBody } from './registration-body';
import { RegistrationFiveStepsInputsComponent } from './registration-five-steps-inputs.component';
import { RegistrationFiveStepsNavComponent } from './registration-five-steps-nav.component';
import { RegistrationFiveStepsService, registrationFiveStepsTabs } from './registration-five-steps.service';

type Messages = Readonly<Partial<Record<string, string>>>;

/**
 * Opens an account in five tabs. Each tab sends all that was collected so far; the server names what is missing or wrong,
 * and the tab is left behind when none of that is its own.
 */
@Component({
  selector: 'registration-button',
  imports: [
    ModalComponent,
    FailureDialogComponent,
    RegistrationFiveStepsInputsComponent,
    RegistrationFiveStepsNavComponent,
    RegistrationFiveStepsSelectModalComponent,
    RegistrationSmsVerificationComponent,
  ],
  templateUrl: './registration-button.component.html',
  styleUrl: '../registration/registration-dialog.css',
})
export class RegistrationButtonComponent implements AfterViewInit {
  private readonly state = inject(RegistrationFiveStepsService);
  private readonly registrationService = inject(RegistrationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);
  private readonly selects = inject(SelectDialogService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);

  private readonly registrationModal = viewChild.required<ModalComponent>('registrationModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  protected readonly errorModal = viewChild.required(FailureDialogComponent);
  private readonly smsVerification = viewChild.required(RegistrationSmsVerificationComponent);

  /**
   * Shares the service's isSending signal, which submit() checks before it lets another form
   * through.
   */
  private readonly sender = new RegistrationSender(this.state.isSending);

  /** Once the account is there, nothing of the form is kept. */
  protected readonly isOpen = signal(false);
  /**
   * This and the name below keep their first values when an account needs no SMS code.
   */
  protected readonly smsVerificationEnabled = signal(false);
  protected readonly username = signal('');

  constructor() {
    this.state.submitSubject.pipe(takeUntilDestroyed()).subscribe((form) => this.onSubmit(form));
    // Remembers the open select, so that a dialog opened again can show it with the option chosen
    // last. An update that comes while none is remembered changes nothing.
    this.selects.showSelectSubject.pipe(takeUntilDestroyed()).subscribe((request) => (this.state.lastSelect = request));
    this.selects.updateSelectSubject.pipe(takeUntilDestroyed()).subscribe(({ selectedOptionIndex }) => {
      this.state.lastSelect &&= { ...this.state.lastSelect, selectedOptionIndex };
    });
    // Has to be called in the constructor, because it injects services and creates an effect.
    closeForPlayers(this.isOpen);
    this.destroyRef.onDestroy(() => {
      // In a shop the next customer registers on the same device, without a login in between.
      if (config.app === AppType.terminal || this.authorizationService.isLoggedInAsMerchant()) this.state.forget();
    });
  }

  /**
   * Waits for the view, because the answer opens dialogs through required view queries, which
   * throw before the view exists.
   */
  ngAfterViewInit(): void {
    this.registrationService
      .fetchRegistrationSingleStepFormOptions()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (options) => {
          // Both statuses count as a finished registration: the form stays closed, and the player
          // goes straight to the success message or the SMS code.
          if (options.status === RegistrationStatus.openMail) return this.onRegistered(false);
          if (options.status === RegistrationStatus.smsVerification) return this.onRegistered(true);
          // Must be set before the form opens: the address tab reads the countries once, while it
          // is built, and would keep an empty list.
          this.state.initialOptions.set(options);
          this.openRegistrationModal();
        },
        error: () => this.errorModal().open(),
      });
  }

  private onSubmit(form: FormGroup): void {
    // Kept for the answer, because the player may have gone to another tab by the time it arrives.
    const tab = this.state.currentTab();
    // The body is built right here, while the password is still among the collected values. After
    // forgetPasswords() the last tab would send an empty one.
    const request = this.registrationService.registerUserSingleStep(registrationBody(this.state));
    // From here on only the field itself knows the password.
    this.state.forgetPasswords();
    this.registrationModal().clearMessages();
    this.sender
      .send(form, request, { isDone: isRegistered, limit: UPLOAD_LIMIT, find: () => this.find(tab) })
      .subscribe((result) => {
        // Anything but an answer or a refusal ends in the error dialog. It gets its own message
        // after the last tab, the one tab whose request can have opened an account.
        if (result.state === 'done') this.onRegistered(!!result.answer.smsVerification);
        else if (result.state === 'refused') this.onRefused(tab, form, result.refusal);
        else this.errorModal().open(tab === registrationFiveStepsTabs.Login ? UNKNOWN_REGISTRATION : undefined);
      });
  }

  /** Only the last tab can have opened the account. */
  private find(tab: number): Observable<Registered | undefined> {
    // For the earlier tabs the answer is known without asking the server. After the last one, the
    // options are fetched again and registeredIn reads from them whether the account is there.
    if (tab !== registrationFiveStepsTabs.Login) return of(undefined);
    return this.registrationService.fetchRegistrationSingleStepFormOptions().pipe(map(registeredIn));
  }

  /**
   * Reached from the first request as well as from a sent form. Setting isOpen to false also stops
   * closeForPlayers, so a login from now on doesn't navigate away from the success message or the
   * SMS code.
   */
  private onRegistered(smsVerification: boolean): void {
    this.state.forget();
    this.isOpen.set(false);
    if (smsVerification) this.openSmsVerificationModal();
    else this.openSuccessModal();
  }

  /**
   * A refusal is the normal answer before the last tab, since later fields are still missing. If
   * it names just the city while the Basic tab is sent, that form stays valid and tab + 1 opens.
   * This needs tab numbers that follow one another.
   */
  private onRefused(tab: number, form: FormGroup, refusal: object): void {
    const { whole, others } = showServerMessages(form, refusal);
    if (whole) this.registrationModal().errorMessage.set(whole);
    // Read after showServerMessages, which puts the server's messages on the form's controls and
    // so makes it invalid.
    if (whole || form.invalid) this.state.showAlert.set(true);
    else if (tab === registrationFiveStepsTabs.Login) this.showOnEarlierTabs(others);
    else this.state.show(tab + 1);
  }

  /** Leads to the first tab that has something to mend. */
  private showOnEarlierTabs(messages: Messages): void {
    let first: number | undefined;
    for (const [tab, form] of this.state.forms) {
      // A disabled control is passed over, because the player couldn't correct it there.
      const named = Object.entries(messages).filter(([name]) => form.controls[name]?.enabled);
      if (!named.length) continue;
      showServerMessages(form, { errors: Object.fromEntries(named) });
      // The map keeps the order in which the forms were added, not that of the tabs. With messages
      // on tab 3 and then on tab 1, this goes from 3 to 1.
      first = Math.min(first ?? tab, tab);
    }
    // No form has a field for these messages, so the first one is shown in the error dialog
    // instead of being lost.
    if (first === undefined) return this.errorModal().open(Object.values(messages)[0]);
    this.state.show(first);
    this.state.showAlert.set(true);
  }

  private close(): void {
    void this.navigationService.navigateToClosedModal();
  }

  private openRegistrationModal(): void {
    // The marks that it spoke of went with the last dialog.
    this.state.showAlert.set(false);
    this.isOpen.set(true);
    this.registrationModal().show();
    const { lastSelect } = this.state;
    // The select is requested again once the dialog has been rendered. The injector is passed
    // along because this runs in a subscription, outside any injection context.
    if (lastSelect) afterNextRender(() => this.selects.showSelectSubject.next(lastSelect), { injector: this.injector });
  }

  private openSmsVerificationModal(): void {
    this.registrationModal().hide();
    this.smsVerification().openModal();
  }

  private openSuccessModal(): void {
    this.successModal().show();
    this.registrationModal().hide();
  }

  /**
   * After a failed first request nothing is open behind the error, so the route closes too. After
   * a failed send the form is still visible and stays.
   */
  protected onErrorModalClose(): void {
    const isAnyVisible =
      this.registrationModal().visible() || this.successModal().visible() || this.smsVerification().isVisible();
    // An empty dialog route would swallow the next tap on "Rejestracja".
    if (!isAnyVisible) this.close();
  }

  /**
   * Second half of the way through SMS: onRegistered opened the code dialog, and the success
   * message follows here.
   */
  protected onSmsVerificationCompleted(name: string): void {
    this.smsVerificationEnabled.set(true);
    this.username.set(name);
    this.openSuccessModal();
  }
}
