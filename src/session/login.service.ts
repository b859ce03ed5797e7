import { Injector, Service, inject, runInInjectionContext } from '@angular/core';
import { load } from '@fingerprintjs/fingerprintjs';
import { firstValueFrom, retry } from 'rxjs';
import { GetInfoStatus, LoginStatus } from '../records/account.enums';
import type { LoginAnswer } from '../records/session.model';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { type Command, type Outcome, only } from '../core/requests/command';
import { HttpUserManagerService } from '../core/requests/http-user-manager.service';
import { userApiUrls } from '../core/requests/user-api-urls';
import { AuthorizationService } from './authorization.service';
import { commands } from './commands';
import { PlayerSession } from './player-session';
import { SharedLogin } from './shared-login.service';

/** "found": the server has the player logged in, though its answer to what he typed never came. */
export type LoginStep = LoginStatus | 'found';
export type LoginResult = Outcome<LoginStep>;

/** False also where another step follows. */
export const isLoggedIn = (result: LoginResult): boolean =>
  result.state === 'done' && (result.answer === LoginStatus.SUCCESS || result.answer === 'found');

const UNKNOWN = { state: 'unknown' } as const;

/**
 * The ways in and out. What the server answers counts whatever becomes of the dialog that asked; where its answer is
 * lost or odd, `whoIsThere` decides. Nobody stays logged in whom the screen doesn't show.
 */
@Service()
export class LoginService {
  private readonly http = inject(HttpUserManagerService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly session = inject(AuthorizationService);
  private readonly playerSession = inject(PlayerSession);
  private readonly player = this.playerSession.player;
  private readonly sharedLogin = inject(SharedLogin);
  private readonly injector = inject(Injector);
  /** Whose login waits for its second step. */
  private login = '';

  async logIn(login: string, password: string): Promise<LoginResult> {
    this.login = login;
    try {
      const [fingerprint] = await Promise.all([this.getDeviceFingerPrintHash(), this.endUnseen()]);
      const body = this.http.createUrlEncoding({ login, password, fingerprint });
      return await this.settle(this.http.post(userApiUrls.login, body));
    } catch {
      return UNKNOWN;
    }
  }

  sendAuthorizationToken(code: string): Promise<LoginResult> {
    const body = this.http.createUrlEncoding({ email_token: code });
    return this.settle(this.http.post(userApiUrls.checkTwoFactorAuthentication, body));
  }

  /** By what the cash provider says of its visitor. */
  async logInByProvider(message: object): Promise<Outcome<GetInfoStatus>> {
    try {
      await this.endUnseen();
    } catch {
      return UNKNOWN;
    }
    const result = await this.send(this.session.cashvioLogIn(message));
    const found = result.state === 'done' ? undefined : await this.findUnseen();
    const told = found === undefined ? result : ({ state: 'done', answer: GetInfoStatus.LOGGED } as const);
    if (told.state === 'done' && told.answer === GetInfoStatus.LOGGED) this.session.enter(found);
    else this.session.refreshSession();
    return told;
  }

  /** Whether nobody is logged in any more. */
  async logOut(): Promise<boolean> {
    this.session.isLeaving = true;
    const isAnswered = await this.sendLogout();
    const isOut = await firstValueFrom(this.session.whoIsThere()).then(
      (player) => player === undefined,
      () => isAnswered,
    );
    if (isOut) this.session.handleLogout();
    this.session.isLeaving = false;
    // Also where the server hasn't said so yet: he means to go.
    this.playerSession.left$.next();
    return isOut;
  }

  /** Its code comes with the login dialog: by the time that the player has typed, a newer release may have removed it. */
  async getDeviceFingerPrintHash(): Promise<string> {
    const agent = await load({ monitoring: false });
    return (await agent.get()).visitorId;
  }

  /** The login itself changes who is there, so only `always` hears of every outcome. */
  private send<Answer>(command: Command<Answer>): Promise<Outcome<Answer>> {
    this.sharedLogin.doubt();
    const { send } = runInInjectionContext(this.injector, commands);
    return new Promise((always) => void send(command, { always }));
  }

  private async settle(command: Command): Promise<LoginResult> {
    const result = await this.send(command.reading(only(isLoginAnswer)));
    if (result.state === 'done') {
      this.handleLogIn(result.answer);
      return { state: 'done', answer: result.answer.status };
    }
    const player = await this.findUnseen();
    if (player !== undefined && isSameLogin(player, this.login)) {
      this.session.enter(player);
      return { state: 'done', answer: 'found' };
    }
    if (player !== undefined) await this.sendLogout();
    return result;
  }

  private handleLogIn({ status, user, channel }: LoginAnswer): void {
    if (status === LoginStatus.SUCCESS) this.session.enter(user);
    else if (status === LoginStatus.REGISTER_PERSONAL)
      void this.dialogs.open('register-two-steps', { params: { hasLoggedIn: 'true' } });
    else void this.dialogs.open('two-factor-authentication', { params: { type: String(channel) } });
  }

  /** Before a login: whoever is there unseen would pass for its success. */
  private async endUnseen(): Promise<void> {
    const player = await firstValueFrom(this.session.whoIsThere());
    if (this.isUnseen(player) && !(await this.sendLogout())) throw new Error('Somebody else is still logged in');
  }

  /** After a login without an answer: who has come in by it. */
  private async findUnseen(): Promise<string | undefined> {
    const question = this.session.whoIsThere().pipe(retry({ count: 2, delay: 1_000 }));
    try {
      const player = await firstValueFrom(question);
      if (this.isUnseen(player)) return player;
      this.sharedLogin.tell(this.player());
    } catch {
      // Asks on, and shows who is there.
      this.session.refreshSession();
    }
    return undefined;
  }

  private isUnseen(player: string | undefined): boolean {
    return player !== undefined && player !== this.player();
  }

  /** Whether the server has answered. */
  private sendLogout(): Promise<boolean> {
    return firstValueFrom(this.http.get(userApiUrls.logout)).then(
      () => true,
      () => false,
    );
  }
}

export const isSameLogin = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();

const isLoginAnswer = (body: unknown): body is LoginAnswer & { status: LoginStatus } => {
  const { status, user } = (body ?? {}) as Partial<LoginAnswer>;
  return Object.values<unknown>(LoginStatus).includes(status) && (status !== LoginStatus.SUCCESS || !!user);
};
