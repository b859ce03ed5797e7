import { Service, inject } from '@angular/core';
import { AuthorizationService } from '../../../session/authorization.service';
import { type Commands, type Result, unknownWords } from '../../../session/commands';
import { PlayerSession } from '../../../session/player-session';
import { hashOf } from '../../../session/shared-login.service';
import { ANSWER_FAILED } from '../../../ui/forms/server-messages';
import { QuickLoginService } from '../../login/mobile/quick-login.service';

const UNKNOWN = unknownWords('Wyloguj się i zaloguj nowym hasłem, a jeśli nie zadziała, dotychczasowym.');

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

  /** Changes the password. If a PIN is given, it opens the account from now on. */
  send(changes: Commands, passwords: Passwords, pin?: string): Promise<Result<unknown> | undefined> {
    const password = passwords.new_password || passwords.new_password_repeat || passwords.old_password;
    const login = this.session.player();
    return changes.send(this.authorizationService.changePassword(passwords), {
      // A player who only sets a PIN sends his old password as the new one, too: without an answer nothing has changed
      // then.
      unknown: password === passwords.old_password ? ANSWER_FAILED : UNKNOWN,
      onResult: ({ state }) => {
        if (state !== 'done' || !login) return;
        if (pin && this.session.playerHash() === hashOf(login)) this.quickLogin.keepPin(pin, { login, password });
        else this.quickLogin.renewPassword(password, login);
      },
    });
  }
}
