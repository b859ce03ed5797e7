import { Service, inject } from '@angular/core';
import { type Observable, map, tap } from 'rxjs';
import { outcomeNow } from '../../../core/requests/command';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { QuickLoginService } from '../../user-manager/login/_mobile/quick-login.service';
import type { PageChanges, Saved } from '../changes/page-changes';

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

  /** With a PIN, that one opens the account from now on. */
  send(changes: PageChanges, passwords: Passwords, pin?: string): Promise<Saved | undefined> {
    const password = passwords.new_password || passwords.new_password_repeat || passwords.old_password;
    const login = this.session.player();
    // Also when the player has left the page meanwhile.
    const renew = () => {
      if (!login || this.session.player() !== login) return;
      if (pin) this.quickLogin.keepPin(pin, { login, password });
      else this.quickLogin.renewPassword(password);
    };
    return changes.send(this.authorizationService.changePassword(passwords).pipe(tap(renew)), () =>
      this.isValid(password).pipe(tap((isValid) => isValid && renew())),
    );
  }

  /** The server takes a password for its own successor only if it is the present one. */
  private isValid(password: string): Observable<boolean> {
    const same = { old_password: password, new_password: password, new_password_repeat: password };
    return this.authorizationService.changePassword(same).pipe(
      outcomeNow({ isDone: (body): body is unknown => body !== undefined }),
      map(({ state }) => {
        if (state === 'unknown') throw new Error('Nobody knows which password is valid');
        return state === 'done';
      }),
    );
  }
}
