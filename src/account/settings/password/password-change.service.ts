import { Service, inject } from '@angular/core';
import { AuthorizationService } from '../../../session/authorization.service';
import { type Commands, type Refused, type Result, commands, unknownWords } from '../../../session/commands';
import { earlier } from '../../../session/look-ups';
import { PlayerSession } from '../../../session/player-session';
import { markOf } from '../../../session/shared-login.service';
import { QuickLoginService } from '../../login/mobile/quick-login.service';

const UNKNOWN = unknownWords('Jeśli dotychczasowe hasło nie działa, zaloguj się nowym.');

export interface Passwords {
  old_password: string;
  /** Absent when never typed. */
  new_password?: string;
  new_password_repeat?: string;
}

/** Changes the player's password, for the phone's quick login too. */
@Service()
export class PasswordChangeService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly quickLogin = inject(QuickLoginService);
  private readonly session = inject(PlayerSession);
  private readonly trials = commands();

  /** Changes the password. If a PIN is given, it opens the account from now on. */
  send(changes: Commands, passwords: Passwords, pin?: string): Promise<Result<unknown> | undefined> {
    const password = passwords.new_password || passwords.new_password_repeat || passwords.old_password;
    const login = this.session.player();
    const { old_password: old, new_password: typed, new_password_repeat: repeated } = passwords;
    // Whether this request can change the password at all. If not, a browser's own second request gets the same answer
    // as the first.
    const isChange = typed === repeated && password !== old;
    const { lookBefore, state: wasOldValid } = earlier(() => this.isValid(old));
    const lookUp = async (refused?: Refused) => {
      if (refused ? !isChange || refused.status === 401 : typed !== repeated) return false;
      // Whether the old password was right: a wrong one changes nothing. The new one may be valid even then, as the
      // player may have typed his present password as the new one.
      const couldChange = await (refused ? wasOldValid() : wasOldValid().catch(() => true));
      return couldChange && this.isValid(password);
    };
    return changes.send(this.authorizationService.changePassword(passwords), {
      ...(isChange && { lookBefore, unknown: UNKNOWN }),
      lookUp,
      always: ({ state }) => {
        if (state !== 'done' || !login) return;
        if (pin && this.session.mark() === markOf(login)) this.quickLogin.keepPin(pin, { login, password });
        else this.quickLogin.renewPassword(password, login);
      },
    });
  }

  /**
   * Whether this is the account's password. The server is asked to change it to itself, which works only with the right
   * one. That is no login, so no wrong try locks the account.
   */
  async isValid(password: string): Promise<boolean> {
    const same = { old_password: password, new_password: password, new_password_repeat: password };
    const result = await this.trials.send(this.authorizationService.changePassword(same));
    if (!result || result.state === 'unknown' || (result.state === 'refused' && result.status === 401))
      throw new Error('Nobody knows which password is valid');
    return result.state === 'done';
  }
}
