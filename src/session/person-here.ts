import { type Signal, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { config } from '../environments/config';
import { UserType } from '../records/account.enums';
import { AppType } from '../records/app.enums';
import { AuthorizationService } from './authorization.service';
import { PlayerSession } from './player-session';

/** Whether somebody with an account is logged in, and not only the terminal itself. */
export function personHere(): Signal<boolean> {
  const session = inject(AuthorizationService);
  const isTerminalAlone = () => config.app === AppType.terminal && session.isLoggedInAsTerminal();
  return toSignal(session.isLoggedIn.pipe(map((isLoggedIn) => !!isLoggedIn && !isTerminalAlone())), {
    initialValue: false,
  });
}

/** Login of the player whose account is open at a terminal: he may have left without logging out. */
export function accountHere(): Signal<string | undefined> {
  const { userType } = inject(AuthorizationService);
  const { player } = inject(PlayerSession);
  return computed(() => (config.app === AppType.terminal && userType() === UserType.player ? player() : undefined));
}
