import { Service, inject } from '@angular/core';
import { asyncScheduler, filter, observeOn, take, takeUntil, timer } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';

/**
 * Milliseconds to wait for the user info after a login. A page that opened later than this would surprise the player.
 */
const LONGEST_WAIT = 10_000;

/**
 * Remembers the page that somebody requested before logging in, and opens it after the login. This also works if the
 * login takes two steps.
 */
@Service()
export class LoginRedirectService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly dialogs = inject(DialogOutletService);
  private address?: string;

  keep(address: string | undefined): void {
    this.address = address;
  }

  /**
   * Opens the requested page when the user info has arrived. The page's guard needs the kind of account, which is part
   * of the user info.
   */
  follow(): void {
    const address = this.address;
    this.address = undefined;
    if (!address) return;
    this.authorizationService.infoResponseSubject$
      .pipe(
        observeOn(asyncScheduler),
        filter(
          () => this.authorizationService.isLoggedInAsPlayer() || this.authorizationService.isLoggedInAsMerchant(),
        ),
        take(1),
        takeUntil(timer(LONGEST_WAIT)),
      )
      .subscribe(() => void this.dialogs.changePage(address));
  }
}
