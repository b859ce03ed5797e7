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
import { strayLogins } from './stray-logins';

/** "found": the server has the player logged in, though its answer to what he typed never came. */
export type LoginStep = LoginStatus | 'found';
export type LoginResult = Outcome<LoginStep>;

/** Whether this result has let the player in: false also where a second step follows. */
export const isLoggedIn = (result: LoginResult): boolean =>
  result.state === 'done' && (result.answer === LoginStatus.SUCCESS || result.answer === 'found');

type Step = Omit<LoginAnswer, 'status'> & { status: LoginStep };

/**
 * The ways by which a person logs in, all through the `Door`. Each takes the login dialog's `whileShown` signal: if the
 * dialog is closed before the login has ended, nobody is logged in and there is no result.
 */
@Service()
export class LoginService {
  private readonly http = inject(HttpUserManagerService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly session = inject(AuthorizationService);
  private readonly door = inject(Door);
  private attempt = { login: '', sentAt: 0 };

  /** The latest login that was sent. It may wait for its second step, or have led to an unfinished registration. */
  get lastAttempt(): Readonly<{ login: string; sentAt: number }> {
    return this.attempt;
  }

  /** Logs in by password. A phone's PIN and a cashier's printed code count as passwords, too. */
  async logIn(login: string, password: string, dialog: AbortSignal): Promise<LoginResult | undefined> {
    this.attempt = { login, sentAt: Date.now() };
    const command = new Command((key) =>
      defer(() => this.getDeviceFingerPrintHash()).pipe(
        switchMap((fingerprint) =>
          this.post(userApiUrls.login, { login: login.trim(), password, fingerprint }).request(key),
        ),
      ),
    );
    const noteAnswer = strayLogins.note(login);
    const result = await this.takeStep(command, dialog);
    if (result && result.state !== 'unknown') noteAnswer();
    return result;
  }

  sendAuthorizationToken(code: string, dialog: AbortSignal): Promise<LoginResult | undefined> {
    return this.takeStep(this.post(userApiUrls.checkTwoFactorAuthentication, { email_token: tidyCode(code) }), dialog);
  }

  /**
   * Logs in the visitor whom the cash provider's page names in `message`. The answer says whether he is logged in now.
   */
  cashvioLogIn(message: object, dialog: AbortSignal): Promise<Outcome<GetInfoStatus> | undefined> {
    const options = { ...throughDoor(), headers: { 'Content-Type': 'application/json' } };
    const command = this.http
      .post(userApiUrls.cashvioLoginUrl, message, options)
      .reading((body) => Object.values(GetInfoStatus).find((status) => status === (body as UserInfo | null)?.status));
    const onAnswer = (status: GetInfoStatus) => status === GetInfoStatus.LOGGED && this.enter();
    return this.door.logIn<GetInfoStatus>({ command, found: () => GetInfoStatus.LOGGED, onAnswer }, dialog);
  }

  /**
   * Logs in by the code of a password reminder. The user info that is read next makes the app ask for a new password.
   */
  logInByReminderCode(code: string, dialog: AbortSignal): Promise<Outcome<unknown> | undefined> {
    const command = this.post(userApiUrls.remindPasswordUrl, { code: tidyCode(code) });
    return this.door.logIn({ command, found: () => ({}), onAnswer: () => this.enter() }, dialog);
  }

  /**
   * Activates a new account with its code and logs the player in. At a cashier's device the cashier stays logged in
   * instead.
   */
  logInByRegistrationCode(
    record: { code: string; telephone: string },
    dialog: AbortSignal,
  ): Promise<Outcome<SmsCheckAnswer> | undefined> {
    const isCashiers = this.session.isLoggedInAsMerchant();
    const command = this.post(userApiUrls.smsVerification, { ...record, code: tidyCode(record.code) }).reading(
      ifValid(isSmsCheck),
    );
    const onAnswer = ({ success }: SmsCheckAnswer) => !!success && !isCashiers && this.enter();
    return this.door.logIn<SmsCheckAnswer>({ command, found: () => ({ success: true }), onAnswer }, dialog);
  }

  /**
   * The fingerprint library is loaded together with the login dialog: by the time the player has typed his login, a
   * newer release may have removed the library from the server.
   */
  async getDeviceFingerPrintHash(): Promise<string> {
    const agent = await load({ monitoring: false });
    return (await agent.get()).visitorId;
  }

  private async takeStep(command: Command, dialog: AbortSignal): Promise<LoginResult | undefined> {
    const { login } = this.attempt;
    const result = await this.door.logIn<Step>(
      {
        command: command.reading(ifValid(isLoginAnswer)),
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
