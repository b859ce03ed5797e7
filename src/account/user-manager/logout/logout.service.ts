import { Service, inject } from '@angular/core';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { NavigationService } from '../../../session/navigation/navigation.service';

/** Ends the session by the player's own wish, from wherever it is asked for. */
@Service()
export class LogoutService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);
  private readonly snackbarService = inject(SnackbarService);

  logOut(): void {
    this.authorizationService.logOut().subscribe({
      next: () => void this.navigationService.navigateToHome(),
      // Nobody may take himself for logged out while the session goes on.
      error: () => this.snackbarService.show({ content: SnackContentEnum.CONNECTION_PROBLEM }),
    });
  }
}
