import { type Signal, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { config } from '../environments/config';
import { UserType } from '../records/account.enums';
import { AppType } from '../records/app.enums';
import { AuthorizationService } from './authorization.service';
import { PlayerSession } from './player-session';

/** Whether a person is logged in. A terminal's own account doesn't count. */
export function isPersonLoggedIn(): Signal<boolean> {
  const session = inject(AuthorizationService);
  const isTerminalAlone = () => config.app === AppType.terminal && session.isLoggedInAsTerminal();
  return toSignal(session.isLoggedIn.pipe(map((isLoggedIn) => !!isLoggedIn && !isTerminalAlone())), {
    initialValue: false,
  });
}

/**
 * Login of the player who is logged in at this terminal; undefined on other devices. He may have walked away without
 * logging out.
 */
export function playerAtTerminal(): Signal<string | undefined> {
  const { userType } = inject(AuthorizationService);
  const { player } = inject(PlayerSession);
  return computed(() => (config.app === AppType.terminal && userType() === UserType.player ? player() : undefined));
}
