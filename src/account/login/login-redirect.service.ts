import { Service, inject } from '@angular/core';
import { asyncScheduler, filter, observeOn, take, takeUntil, timer } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';

/** A page that opens much later than the login would take the player by surprise. */
const LONGEST_WAIT = 10_000;

/** Leads to the page that was asked for before the login, also when a second factor stands in between. */
@Service()
export class LoginRedirectService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly dialogs = inject(DialogOutletService);
  private address?: string;

  keep(address: string | undefined): void {
    this.address = address;
  }

  /**
   * Opens the kept page after a login, once the user info has come: the page's guard asks for the kind of account,
   * which nothing else tells.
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
