import { Service, inject } from '@angular/core';
import { AuthorizationService } from '../../../session/authorization.service';
import { type Commands, type Result, unknownOutcomeMessage } from '../../../session/commands';
import { PlayerSession } from '../../../session/player-session';
import { hashOf } from '../../../session/shared-login.service';
import { FAILED_CONTACT_SUPPORT } from '../../../ui/forms/server-messages';
import { QuickLoginService } from '../../login/mobile/quick-login.service';

const UNKNOWN = unknownOutcomeMessage('Wyloguj się i zaloguj nowym hasłem, a jeśli nie zadziała, dotychczasowym.');

export interface Passwords {
  old_password: string;
  /** Undefined if the player hasn't touched the field. */
  new_password?: string;
  new_password_repeat?: string;
}

/** Changes the player's password. Also updates the copy that is stored for logging in by PIN. */
@Service()
export class PasswordChangeService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly quickLogin = inject(QuickLoginService);
  private readonly session = inject(PlayerSession);

  /** Changes the password. `pin` is the new PIN for the phone app, if the player has chosen one. */
  send(changes: Commands, passwords: Passwords, pin?: string): Promise<Result<unknown> | undefined> {
    const password = passwords.new_password || passwords.new_password_repeat || passwords.old_password;
    const login = this.session.player();
    return changes.send(this.authorizationService.changePassword(passwords), {
      // The app saves a new PIN only after the server has responded. So if the player changes only his PIN, a lost
      // response means that the new PIN wasn't saved.
      unknown: password === passwords.old_password ? FAILED_CONTACT_SUPPORT : UNKNOWN,
      onResult: ({ state }) => {
        if (state !== 'done' || !login) return;
        if (pin && this.session.playerHash() === hashOf(login)) this.quickLogin.keepPin(pin, { login, password });
        else this.quickLogin.renewPassword(password, login);
      },
    });
  }
}
