import { Service, inject } from '@angular/core';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { LoginService } from '../../../session/login.service';
import { NavigationService } from '../../../session/navigation/navigation.service';

/** Ends the session by the player's own wish, from wherever it is asked for. */
@Service()
export class LogoutService {
  private readonly loginService = inject(LoginService);
  private readonly navigationService = inject(NavigationService);
  private readonly snackbarService = inject(SnackbarService);

  async logOut(): Promise<void> {
    if (await this.loginService.logOut()) void this.navigationService.navigateToHome();
    // Nobody may take himself for logged out while the session goes on.
    else this.snackbarService.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
  }
}
