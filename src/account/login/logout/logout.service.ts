import { Service, inject } from '@angular/core';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { LoginService } from '../../../session/login.service';

/** Ends the session by the player's own wish, from wherever it is asked for. */
@Service()
export class LogoutService {
  private readonly loginService = inject(LoginService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly snackbarService = inject(SnackbarService);

  async logOut(): Promise<void> {
    // Who logs in again at once has the dialog open by then.
    if (await this.loginService.logOut()) void this.dialogs.changePage('/');
    // Nobody may take himself for logged out while the session goes on.
    else this.snackbarService.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
  }
}
