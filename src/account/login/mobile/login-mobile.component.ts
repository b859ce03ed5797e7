import { type AfterViewInit, Component, DestroyRef, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { skip } from 'rxjs';
import { AuthorizationService } from '../../../session/authorization.service';
import { type LoginResult, LoginService, isLoggedIn } from '../../../session/login.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { serverMessage } from '../../../ui/forms/server-messages';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { TEMPORARY_PROBLEM, isWrongData, loginFailure } from '../login-failure';
import { LoginFieldsComponent, loginForm } from '../login-fields.component';
import { LoginNoticesComponent } from '../login-notices.component';
import { LoginRedirectService } from '../login-redirect.service';
import { PIN_LENGTH, PinPadComponent } from './pin-pad.component';
import { QuickLoginService } from './quick-login.service';

/**
 * The steps of a login. In the state "waiting", the player is logged in, but the app doesn't know yet whether another
 * dialog must come before the choice of a PIN.
 */
type State = 'open' | 'sending' | 'waiting' | 'choosing';

/** The phone app's login dialog. It asks for the PIN if one is stored on the device, and otherwise for the password. */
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
  protected readonly quickLogin = inject(QuickLoginService);
  private readonly loginRedirect = inject(LoginRedirectService);
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly loginForm = loginForm();
  protected readonly enteredPin = signal('');
  private readonly state = signal<State>('open');
  protected readonly isBusy = computed(() => this.state() === 'sending' || this.state() === 'waiting');
  /**
   * Whether the server has refused the password that is stored with the PIN. The player then has to type his password,
   * because more tries by PIN would lock the account.
   */
  private readonly isPasswordAsked = signal(false);
  protected readonly screen = computed(() => {
    if (this.quickLogin.pin() && !this.isPasswordAsked()) return 'pin';
    return this.state() === 'choosing' && this.quickLogin.canSetPin() ? 'new pin' : 'password';
  });
  private redirect?: string;

  constructor() {
    this.destroyRef.onDestroy(() => {
      const isChoosing = this.screen() === 'new pin';
      const { visible, isComing } = this.modal();
      // If the player closes the dialog without choosing a PIN, the app withdraws the offer to choose one. If another
      // page or dialog replaces the login dialog, the offer remains.
      if (isChoosing && !visible() && !isComing()) this.quickLogin.declinePin();
      // The page that the player requested opens even if he declines a PIN.
      if (isChoosing || this.state() === 'waiting') this.followRedirect();
    });
  }

  ngAfterViewInit(): void {
    this.authorizationService.isLoggedIn.pipe(skip(1), takeUntilDestroyed(this.destroyRef)).subscribe((isLoggedIn) => {
      // The player was already logged in, or has logged in from another tab.
      if (isLoggedIn && this.state() === 'open') this.closeModal();
      if (isLoggedIn || this.state() !== 'waiting') return;
      // The password was accepted, but the user info says that nobody is logged in. So the player has to log in again.
      this.state.set('open');
      this.modal().errorMessage.set(TEMPORARY_PROBLEM);
    });
    this.route.queryParams
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(({ autoLoggedOut, redirect, setUpPin }) => {
        if (redirect) this.redirect = redirect as string;
        if (setUpPin) {
          this.state.set('choosing');
          this.clearModal();
        }
        if (!autoLoggedOut) return;
        this.clearModal();
        this.modal().show();
      });
  }

  enterPin(digit: string): void {
    if (this.state() === 'sending') return;
    // After a failed try, the four old digits are still shown. The next digit starts a new PIN.
    this.enteredPin.update((digits) => (digits.length < PIN_LENGTH ? digits : '') + digit);
    const pin = this.enteredPin();
    if (pin.length !== PIN_LENGTH) return;
    if (this.screen() === 'new pin') this.keepPin(pin);
    else if (this.quickLogin.checkPin(pin)) void this.logInByPin();
    else this.enteredPin.set('');
  }

  removeLastDigit(): void {
    this.enteredPin.update((digits) => digits.slice(0, -1));
  }

  protected openCashvio(): void {
    this.keepRedirect();
    void this.navigationService.navigateToCashvio();
  }

  /** Removes the PIN and its account from the device. */
  resetPin(): void {
    this.quickLogin.clear();
    this.enteredPin.set('');
    this.modal().clearMessages();
  }

  async onSubmit(): Promise<void> {
    const { login, password } = this.loginForm.getRawValue();
    const result = await this.send(login, password);
    if (!result) return;
    if (result.state !== 'done') return this.modal().errorMessage.set(loginFailure(result));
    // The player is logged in, but perhaps through an earlier attempt with a different password. The password that he
    // has just typed may be wrong, so the app doesn't save it for later logins by PIN.
    if (result.answer === 'found') return this.closeModal();
    const hasPin = this.quickLogin.isKept(login);
    if (hasPin) this.quickLogin.renewPassword(password, login);
    else this.quickLogin.offerPin({ login, password });
    const isPinWanted = !hasPin && this.quickLogin.isOffered;
    if (isPinWanted) this.authorizationService.setUpPinAfterLogin();
    // The login needs a second step, and the dialog for that step is already open. The requested page opens afterwards.
    if (!isLoggedIn(result)) this.keepRedirect();
    else if (isPinWanted) this.state.set('waiting');
    else this.closeModal();
  }

  private async logInByPin(): Promise<void> {
    const result = await this.send(this.quickLogin.login(), this.quickLogin.password);
    if (!result) return;
    if (isLoggedIn(result)) return this.closeModal();
    if (result.state === 'done') return this.keepRedirect();
    if (isWrongData(result)) this.askForPassword();
    this.modal().errorMessage.set((result.state === 'refused' && serverMessage(result.refusal)) || TEMPORARY_PROBLEM);
  }

  private askForPassword(): void {
    this.isPasswordAsked.set(true);
    this.enteredPin.set('');
    this.loginForm.controls.login.setValue(this.quickLogin.login());
  }

  /** Sends one login at a time, because each refused login brings the account closer to being locked. */
  private async send(login: string, password: string): Promise<LoginResult | undefined> {
    if (this.isBusy()) return undefined;
    this.state.set('sending');
    this.modal().clearMessages();
    const result = await this.loginService.logIn(login, password, this.modal().whileShown);
    this.state.set('open');
    return result;
  }

  private keepPin(pin: string): void {
    this.quickLogin.keepPin(pin);
    this.authorizationService.getInfo().subscribe({ error: () => undefined });
    this.closeModal();
  }

  private closeModal(): void {
    this.clearModal();
    if (this.modal().visible()) void this.modal().close();
    this.state.set('open');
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
