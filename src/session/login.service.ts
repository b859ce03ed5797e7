import { Service, inject } from '@angular/core';
import { load } from '@fingerprintjs/fingerprintjs';
import { defer, switchMap } from 'rxjs';
import { GetInfoStatus, LoginStatus } from '../records/account.enums';
import type { SmsCheckAnswer } from '../records/registration.model';
import type { LoginAnswer, UserInfo } from '../records/session.model';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { Command, type Outcome, ifValid } from '../core/requests/command';
import { HttpUserManagerService } from '../core/requests/http-user-manager.service';
import { userApiUrls } from '../core/requests/user-api-urls';
import { tidyCode } from '../core/text/typed-code';
import { AuthorizationService } from './authorization.service';
import { Door } from './door/door.service';
import { throughDoor } from './door/through-door';
import { isSameLogin } from './shared-login.service';
import { unansweredLogins } from './unanswered-logins';

/**
 * How one step of a login has ended. "found" means that the response was lost, but the server says that the player is
 * logged in.
 */
export type LoginStep = LoginStatus | 'found';
export type LoginResult = Outcome<LoginStep>;

/** Whether the login is complete. False if a second step follows. */
export const isLoggedIn = (result: LoginResult): boolean =>
  result.state === 'done' && (result.answer === LoginStatus.SUCCESS || result.answer === 'found');

type Step = Omit<LoginAnswer, 'status'> & { status: LoginStep };

/**
 * All the ways in which a person can log in. Each needs the login dialog's `whileShown`, an `AbortSignal`: if the
 * dialog is closed too early, nobody is logged in and the result is undefined.
 */
@Service()
export class LoginService {
  private readonly http = inject(HttpUserManagerService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly session = inject(AuthorizationService);
  private readonly door = inject(Door);
  private attempt = { login: '', sentAt: 0 };

  /**
   * The login name that was last sent with a password, and when. The player may not be logged in yet, for example
   * because the second login step is missing.
   */
  get lastAttempt(): Readonly<{ login: string; sentAt: number }> {
    return this.attempt;
  }

  /** Logs in with a password. A phone's PIN and a cashier's printed code count as passwords, too. */
  async logIn(login: string, password: string, dialog: AbortSignal): Promise<LoginResult | undefined> {
    this.attempt = { login, sentAt: Date.now() };
    const command = new Command((key) =>
      defer(() => this.getDeviceFingerPrintHash()).pipe(
        switchMap((fingerprint) =>
          this.post(userApiUrls.login, { login: login.trim(), password, fingerprint }).request(key),
        ),
      ),
    );
    const noteAnswer = unansweredLogins.note(login);
    const result = await this.takeStep(command, dialog);
    if (result && result.state !== 'unknown') noteAnswer();
    return result;
  }

  sendAuthorizationToken(code: string, dialog: AbortSignal): Promise<LoginResult | undefined> {
    return this.takeStep(this.post(userApiUrls.checkTwoFactorAuthentication, { email_token: tidyCode(code) }), dialog);
  }

  /**
   * Logs in the person whom the cash provider's page names in `message`. The result says whether he is logged in now.
   */
  cashvioLogIn(message: object, dialog: AbortSignal): Promise<Outcome<GetInfoStatus> | undefined> {
    const options = { ...throughDoor(), headers: { 'Content-Type': 'application/json' } };
    const command = this.http
      .post(userApiUrls.cashvioLoginUrl, message, options)
      .withParser((body) =>
        Object.values(GetInfoStatus).find((status) => status === (body as UserInfo | null)?.status),
      );
    const onAnswer = (status: GetInfoStatus) => status === GetInfoStatus.LOGGED && this.enter();
    return this.door.logIn<GetInfoStatus>({ command, found: () => GetInfoStatus.LOGGED, onAnswer }, dialog);
  }

  /**
   * Logs in with the code that a player gets if he has forgotten his password. After the login, the app asks him for a
   * new password.
   */
  logInByReminderCode(code: string, dialog: AbortSignal): Promise<Outcome<unknown> | undefined> {
    const command = this.post(userApiUrls.remindPasswordUrl, { code: tidyCode(code) });
    return this.door.logIn({ command, found: () => ({}), onAnswer: () => this.enter() }, dialog);
  }

  /**
   * Activates a new account with its code and logs the player in. If a cashier registers a customer, the app doesn't
   * switch to the customer's account.
   */
  logInByRegistrationCode(
    record: { code: string; telephone: string },
    dialog: AbortSignal,
  ): Promise<Outcome<SmsCheckAnswer> | undefined> {
    const isCashiers = this.session.isLoggedInAsMerchant();
    const command = this.post(userApiUrls.smsVerification, { ...record, code: tidyCode(record.code) }).withParser(
      ifValid(isSmsCheck),
    );
    const onAnswer = ({ success }: SmsCheckAnswer) => !!success && !isCashiers && this.enter();
    return this.door.logIn<SmsCheckAnswer>({ command, found: () => ({ success: true }), onAnswer }, dialog);
  }

  /**
   * The fingerprint library must be loaded with the login dialog, not on demand. While the player types, a new release
   * may remove the library's file from the server.
   */
  async getDeviceFingerPrintHash(): Promise<string> {
    const agent = await load({ monitoring: false });
    return (await agent.get()).visitorId;
  }

  private async takeStep(command: Command, dialog: AbortSignal): Promise<LoginResult | undefined> {
    const { login } = this.attempt;
    const result = await this.door.logIn<Step>(
      {
        command: command.withParser(ifValid(isLoginAnswer)),
        found: (user) => (isSameLogin(user, login) ? { status: 'found', user } : undefined),
        onAnswer: (step) => this.handleLogIn(step),
      },
      dialog,
    );
    return result?.state === 'done' ? { state: 'done', answer: result.answer.status } : result;
  }

  private handleLogIn({ status, user, channel }: Step): boolean {
    if (status === LoginStatus.SUCCESS || status === 'found') return this.enter(user);
    if (status === LoginStatus.REGISTER_PERSONAL)
      void this.dialogs.open('register-two-steps', { params: { hasLoggedIn: 'true' } });
    else void this.dialogs.open('two-factor-authentication', { params: { type: String(channel) } });
    return false;
  }

  private enter(player?: string): true {
    this.session.enter(player);
    return true;
  }

  private post(url: string, record: object): Command {
    return this.http.post(url, this.http.createUrlEncoding(record), throughDoor());
  }
}

const isLoginAnswer = (body: unknown): body is LoginAnswer => {
  const { status, user } = (body ?? {}) as Partial<LoginAnswer>;
  return Object.values<unknown>(LoginStatus).includes(status) && (status !== LoginStatus.SUCCESS || !!user);
};

const isSmsCheck = (body: unknown): body is SmsCheckAnswer => typeof body === 'object' && !!body && 'success' in body;
