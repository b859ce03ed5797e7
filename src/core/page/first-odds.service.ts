import { Injector, Service, inject, onIdle, runInInjectionContext, signal } from '@angular/core';
import { NavigationEnd, NavigationError, Router } from '@angular/router';
import { filter, take } from 'rxjs';
import { withoutDialog } from '../dialogs/dialog-address';

const START_PAGE = '/pl';
/** Without odds the rest of the page has to come too. */
const PATIENCE = 3000;

/**
 * The order in which the app draws itself: the start page's first odds, then all that they don't need, which waits for
 * `isTheirTurnOver` or `over`. On other pages nothing waits any longer than for the page itself.
 */
@Service()
export class FirstOdds {
  private readonly turnOver = signal(false);
  private readonly drawn = signal(false);
  private settle: () => void = () => undefined;

  readonly isTheirTurnOver = this.turnOver.asReadonly();
  readonly areDrawn = this.drawn.asReadonly();
  readonly over = new Promise<void>((resolve) => (this.settle = resolve));
  private readonly injector = inject(Injector);
  /** For what nobody sees yet: the turn is over, and the phone has nothing else to do. */
  readonly idle = this.over.then(() => runInInjectionContext(this.injector, () => onIdle()));

  constructor() {
    const router = inject(Router);
    router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd || event instanceof NavigationError),
        take(1),
      )
      .subscribe((event) => {
        const address = event instanceof NavigationEnd ? event.urlAfterRedirects : event.url;
        const page = router.serializeUrl(withoutDialog(router.parseUrl(address), {})).split(/[?#]/)[0];
        if (event instanceof NavigationError || page !== START_PAGE) this.giveWay();
      });
    setTimeout(() => this.giveWay(), PATIENCE);
  }

  /** The first odds are on the page. */
  tell(): void {
    this.drawn.set(true);
    this.giveWay();
  }

  /** There will be none. */
  giveWay(): void {
    this.turnOver.set(true);
    this.settle();
  }
}
