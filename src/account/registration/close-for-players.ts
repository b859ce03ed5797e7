import { effect, inject } from '@angular/core';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PlayerSession } from '../../session/player-session';

/**
 * Closes a registration's form when a player turns out to be there: at the start of the app it may open before the
 * server has said so, and another tab may log one in.
 */
export function closeForPlayers(isFormOpen: () => boolean): void {
  const authorizationService = inject(AuthorizationService);
  const navigationService = inject(NavigationService);
  const { player } = inject(PlayerSession);
  effect(() => {
    if (isFormOpen() && player() && authorizationService.isLoggedInAsPlayer())
      void navigationService.navigateToClosedModal();
  });
}
