import { type AfterViewInit, Component, DestroyRef, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { filter, skip } from 'rxjs';
import { AuthorizationService } from '../../../../session/authorization.service';
import { type LoginResult, LoginService, isLoggedIn } from '../../../../session/login.service';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { serverMessage } from '../../../../ui/forms/server-messages';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { TEMPORARY_PROBLEM, isWrongData, loginFailure } from '../login-failure';
import { LoginFieldsComponent, loginForm } from '../login-fields.component';
import { LoginNoticesComponent } from '../login-notices.component';
import { LoginRedirectService } from '../login-redirect.service';
import { PIN_LENGTH, PinPadComponent } from './pin-pad.component';
import { QuickLoginService } from './quick-login.service';

/** Phone login: by PIN once one is kept on the device, else by password with an offer to set a PIN. */
@Component({
  selector: 'login-mobile-component',
  imports: [ModalComponent, ReactiveFormsModule, LoginFieldsComponent, LoginNoticesComponent, PinPadComponent],
  templateUrl: './login-mobile.component.html',
  styleUrls: ['../login-dialog.css', './login-mobile.component.css'],
})
export class LoginMobileComponent implements AfterViewInit {
  protected readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly loginService = inject(LoginService);
  private readonly quickLogin = inject(QuickLoginService);
  private readonly loginRedirect = inject(LoginRedirectService);
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly loginForm = loginForm();
  protected readonly login = signal(this.quickLogin.login);
  protected readonly storedPin = signal(this.quickLogin.pin);
  protected readonly wrongPinCounter = signal(this.quickLogin.wrongPins);
  protected readonly enteredPin = signal('');
  private readonly wantsPin = signal(false);
  protected readonly setPin = computed(() => this.wantsPin() && this.quickLogin.canSetPin());
  protected readonly usePin = computed(() => !!this.storedPin() || this.setPin());
  protected readonly isSending = signal(false);
  /** Logged in: the user info will tell whether the PIN comes next or something more important. */
  protected readonly isWaiting = signal(false);
  private redirect?: string;

  constructor() {
    this.destroyRef.onDestroy(() => {
      const isLoggedIn = this.setPin() || this.isWaiting();
      if (this.setPin()) this.quickLogin.declinePin();
      // Also without a PIN the player gets to the page that was asked for.
      if (isLoggedIn) this.followRedirect();
    });
  }

  ngAfterViewInit(): void {
    this.authorizationService.isLoggedIn
      .pipe(skip(1), filter(Boolean), takeUntilDestroyed(this.destroyRef))
      .subscribe(() => {
        // In another tab, or before this one had heard of it.
        if (!this.isSending() && !this.isWaiting() && !this.setPin()) this.closeModal();
      });
    this.route.queryParams
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(({ autoLoggedOut, redirect, setUpPin }) => {
        if (redirect) this.redirect = redirect as string;
        if (setUpPin) {
          this.wantsPin.set(true);
          this.clearModal();
        }
        if (!autoLoggedOut) return;
        this.clearModal();
        this.modal().show();
      });
  }

  enterPin(digit: string): void {
    if (this.isSending()) return;
    // Four that led nowhere, as without a connection, stay on the screen; the next digit begins another try.
    this.enteredPin.update((digits) => (digits.length < PIN_LENGTH ? digits : '') + digit);
    const pin = this.enteredPin();
    if (pin.length !== PIN_LENGTH) return;
    if (!this.storedPin()) this.keepPin(pin);
    else if (this.quickLogin.checkPin(pin)) void this.logInByPin();
    else this.wrongPin();
  }

  removeLastDigit(): void {
    this.enteredPin.update((digits) => digits.slice(0, -1));
  }

  /** Forgets the account that the PIN stands for. */
  resetPin(): void {
    this.quickLogin.clear();
    this.readStore();
    this.enteredPin.set('');
    this.modal().clearMessages();
  }

  async onSubmit(): Promise<void> {
    const { login, password } = this.loginForm.getRawValue();
    const result = await this.send(login, password);
    if (!result) return;
    if (result.state !== 'done') return this.modal().errorMessage.set(loginFailure(result));
    // Nobody knows whether the server has taken this very password.
    if (result.answer === 'found') return this.closeModal();
    this.quickLogin.offerPin({ login, password });
    if (isLoggedIn(result)) this.afterLogIn();
    else this.continueElsewhere();
  }

  private async logInByPin(): Promise<void> {
    this.wrongPinCounter.set(0);
    const result = await this.send(this.quickLogin.login, this.quickLogin.password);
    if (!result) return;
    if (isLoggedIn(result)) return this.closeModal();
    if (result.state === 'done') return this.continueElsewhere();
    if (isWrongData(result)) this.askForPassword();
    this.modal().errorMessage.set((result.state === 'refused' && serverMessage(result.refusal)) || TEMPORARY_PROBLEM);
  }

  /** The stored one has been changed elsewhere: asking for its PIN again would only lock the account. */
  private askForPassword(): void {
    const login = this.login();
    this.resetPin();
    this.loginForm.controls.login.setValue(login);
  }

  /** One request at a time: each refused one brings the account closer to being locked. */
  private async send(login: string, password: string): Promise<LoginResult | undefined> {
    if (this.isSending() || this.isWaiting()) return undefined;
    this.isSending.set(true);
    this.modal().clearMessages();
    const result = await this.loginService.logIn(login, password);
    this.isSending.set(false);
    return result;
  }

  private afterLogIn(): void {
    this.login.set(this.quickLogin.login);
    if (!this.quickLogin.isOffered) {
      this.closeModal();
      return;
    }
    this.isWaiting.set(true);
    this.authorizationService.setUpPinAfterLogin();
  }

  /** The session has opened the dialog of the next step; the PIN comes after that one. */
  private continueElsewhere(): void {
    this.keepRedirect();
    if (!this.storedPin() && this.quickLogin.isOffered) this.authorizationService.setUpPinAfterLogin();
  }

  private keepPin(pin: string): void {
    this.quickLogin.keepPin(pin);
    this.authorizationService.getInfo().subscribe({ error: () => undefined });
    this.closeModal();
  }

  private wrongPin(): void {
    this.enteredPin.set('');
    this.readStore();
  }

  private readStore(): void {
    this.login.set(this.quickLogin.login);
    this.storedPin.set(this.quickLogin.pin);
    this.wrongPinCounter.set(this.quickLogin.wrongPins);
  }

  private closeModal(): void {
    this.clearModal();
    if (this.modal().visible()) void this.modal().close();
    this.wantsPin.set(false);
    this.isWaiting.set(false);
    this.followRedirect();
  }

  private followRedirect(): void {
    this.keepRedirect();
    this.loginRedirect.follow();
  }

  private keepRedirect(): void {
    this.loginRedirect.keep(this.redirect);
    this.redirect = undefined;
  }

  private clearModal(): void {
    this.modal().clearMessages();
    this.loginForm.reset();
  }
}
