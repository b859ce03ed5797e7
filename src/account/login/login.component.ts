import { type AfterViewInit, Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { LoginService, isLoggedIn } from '../../session/login.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { NavigationService } from '../../session/navigation/navigation.service';
import { LoginFieldsComponent, loginForm } from './login-fields.component';
import { loginFailure } from './login-failure';
import { LoginNoticesComponent } from './login-notices.component';
import { LoginRedirectService } from './login-redirect.service';

/** Password login of the web, terminal and TV editions. */
@Component({
  selector: 'login-button',
  imports: [ModalComponent, ReactiveFormsModule, LoginFieldsComponent, LoginNoticesComponent],
  templateUrl: './login.component.html',
  styleUrl: './login-dialog.css',
})
export class LoginButtonComponent implements AfterViewInit {
  protected readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly loginService = inject(LoginService);
  private readonly loginRedirect = inject(LoginRedirectService);
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly loginForm = loginForm();
  protected readonly isSending = signal(false);

  ngAfterViewInit(): void {
    this.route.queryParams.pipe(takeUntilDestroyed(this.destroyRef)).subscribe(({ autoLoggedOut }) => {
      if (!autoLoggedOut) return;
      this.clearModal();
      this.modal().show();
    });
    this.authorizationService.isLoggedIn.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((isLoggedIn) => {
      // Nobody is logged in, or just the terminal's own account. The session emits this state repeatedly, so clearing
      // the form here would delete what somebody is typing.
      if (!isLoggedIn || this.authorizationService.isLoggedInAsTerminal()) return;
      this.clearModal();
      if (!this.modal().visible()) return;
      const redirect = this.route.snapshot.queryParams['redirect'] as string | undefined;
      void this.modal().close();
      if (this.isSending()) return;
      // The player has logged in from another tab. Now this tab can open the page that required the login.
      this.loginRedirect.keep(redirect);
      this.loginRedirect.follow();
    });
  }

  async onSubmit(): Promise<void> {
    if (this.isSending()) return;
    const { login, password } = this.loginForm.getRawValue();
    this.loginRedirect.keep(this.route.snapshot.queryParams['redirect']);
    this.isSending.set(true);
    const result = await this.loginService.logIn(login, password, this.modal().whileShown);
    this.isSending.set(false);
    if (!result) return;
    if (isLoggedIn(result)) this.loginRedirect.follow();
    else if (result.state !== 'done') {
      this.modal().errorMessage.set(loginFailure(result));
      // Clears the password at a terminal. Otherwise, if the player gave up and left, the next customer could log in
      // just by pressing the button.
      if (config.app === AppType.terminal) this.loginForm.controls.password.reset();
    }
  }

  private clearModal(): void {
    this.modal().clearMessages();
    this.loginForm.reset();
  }
}
