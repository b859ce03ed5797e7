import { Service, inject } from '@angular/core';
import { AuthorizationService } from '../../../session/authorization.service';
import { type Commands, type Result, commands } from '../../../session/commands';
import { PlayerSession } from '../../../session/player-session';
import { QuickLoginService } from '../../login/mobile/quick-login.service';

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

  /** With a PIN, that one opens the account from now on. */
  send(changes: Commands, passwords: Passwords, pin?: string): Promise<Result<unknown> | undefined> {
    const password = passwords.new_password || passwords.new_password_repeat || passwords.old_password;
    const login = this.session.player();
    return changes.send(this.authorizationService.changePassword(passwords), {
      lookUp: () => this.isValid(password),
      always: ({ state }) => {
        if (state !== 'done' || !login) return;
        if (pin && this.session.player() === login) this.quickLogin.keepPin(pin, { login, password });
        else this.quickLogin.renewPassword(password, login);
      },
    });
  }

  /** The server takes a password for its own successor only if it is the present one. */
  private async isValid(password: string): Promise<boolean> {
    const same = { old_password: password, new_password: password, new_password_repeat: password };
    const result = await this.trials.send(this.authorizationService.changePassword(same));
    if (!result || result.state === 'unknown') throw new Error('Nobody knows which password is valid');
    return result.state === 'done';
  }
}
