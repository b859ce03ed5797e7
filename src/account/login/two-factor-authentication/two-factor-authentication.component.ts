import { Component, DestroyRef, computed, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { type LoginResult, LoginService, isLoggedIn } from '../../../session/login.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { config } from '../../../environments/config';
import { LoginStatus } from '../../../records/account.enums';
import { AppType } from '../../../records/app.enums';
import { SERVER_SIDE, showServerMessages } from '../../../ui/forms/server-messages';
import { TEMPORARY_PROBLEM } from '../login-failure';
import { QuickLoginService } from '../mobile/quick-login.service';
import { LoginRedirectService } from '../login-redirect.service';

const AuthenticationType = { EMAIL: 1, PHONE: 2 } as const;

/**
 * The second step of a login from another country or a new device. The player types the code that he has received by
 * e-mail or SMS.
 */
@Component({
  selector: 'two-factor-authentication',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './two-factor-authentication.component.html',
  styleUrl: '../login-dialog.css',
})
export class TwoFactorAuthenticationComponent {
  private readonly loginService = inject(LoginService);
  protected readonly navigationService = inject(NavigationService);
  private readonly loginRedirect = inject(LoginRedirectService);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap, { requireSync: true });

  protected readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly isEmail = computed(
    () => Number(this.params().get('type') || AuthenticationType.EMAIL) === AuthenticationType.EMAIL,
  );
  protected readonly tokenForm = new FormGroup({
    email_token: new FormControl('', { nonNullable: true, validators: Validators.required }),
  });
  private readonly token = toSignal(this.tokenForm.controls.email_token.valueChanges, { initialValue: '' });
  private readonly isTokenFormSubmitted = signal(false);
  protected readonly isTokenMissing = computed(() => this.isTokenFormSubmitted() && !this.token());
  protected readonly tokenFormError = signal('');
  protected readonly isSending = signal(false);
  private isDone = false;

  constructor() {
    const quickLogin = inject(QuickLoginService);
    // If the player leaves this dialog without entering a valid code, the page that he requested doesn't open, and he
    // isn't asked to choose a PIN.
    inject(DestroyRef).onDestroy(() => {
      this.loginRedirect.keep(undefined);
      if (!this.isDone) quickLogin.declinePin();
    });
  }

  async onSubmit(): Promise<void> {
    const token = this.token();
    this.isTokenFormSubmitted.set(true);
    if (!token || this.isSending()) return;
    this.isSending.set(true);
    const result = await this.loginService.sendAuthorizationToken(token, this.modal().whileShown);
    this.isSending.set(false);
    if (!result) return;
    if (result.state !== 'done') {
      this.tell(result);
      // At a terminal, the typed code is cleared after a failed attempt. Otherwise, the next customer could send it
      // again, and might get into this player's account.
      if (config.app === AppType.terminal) this.clearToken();
      return;
    }
    if (result.answer === LoginStatus.TWO_FACTOR_AUTHENTICATION) {
      this.clearToken();
      this.tokenFormError.set('');
      return;
    }
    this.isDone = isLoggedIn(result);
    if (this.isDone) this.loginRedirect.follow();
    void this.modal().close();
  }

  private clearToken(): void {
    this.tokenForm.reset();
    this.isTokenFormSubmitted.set(false);
  }

  private tell(failure: LoginResult): void {
    const refusal = failure.state === 'refused' ? failure.refusal : undefined;
    const { whole } = showServerMessages(this.tokenForm, refusal, { choose: (texts) => texts.at(-1) });
    const own = this.tokenForm.controls.email_token.getError(SERVER_SIDE) as string | null;
    this.tokenFormError.set(own ?? whole ?? TEMPORARY_PROBLEM);
  }
}
