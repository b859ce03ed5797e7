import { type Signal, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { config } from '../environments/config';
import { AppType } from '../records/app.enums';
import { AuthorizationService } from './authorization.service';

/** Whether somebody with an account is logged in, and not only the terminal itself. */
export function personHere(): Signal<boolean> {
  const session = inject(AuthorizationService);
  const isTerminalAlone = () => config.app === AppType.terminal && session.isLoggedInAsTerminal();
  return toSignal(session.isLoggedIn.pipe(map((isLoggedIn) => !!isLoggedIn && !isTerminalAlone())), {
    initialValue: false,
  });
}
