import { Service, inject } from '@angular/core';
import { asyncScheduler, filter, observeOn, take, takeUntil, timer } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';

/** A page that opens much later than the login would take the player by surprise. */
const LONGEST_WAIT = 10_000;

/**
 * After a login, opens the page that the player had requested before it, even if a second factor was needed in between.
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
   * Opens the requested page after a login, once the user info has arrived: the page's guard needs the kind of account,
   * which only the user info contains.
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
