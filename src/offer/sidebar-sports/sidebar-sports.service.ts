import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Subject, type Subscription } from 'rxjs';
import { PageScrollManagerService } from '../../session/navigation/page-scroll-manager.service';

/** The leagues or live matches that the player has chosen to see. */
export interface SidemenuSelection {
  leagues: number[];
  matches: number[];
}

/**
 * Milliseconds from the choice of leagues until the page scrolls to its top. By then the leagues have loaded, so
 * nothing jumps under the player's finger.
 */
const TIME_TO_SCROLL = 1500;

/** Holds the leagues and live matches that the player has chosen, for all lists and pages. */
@Service()
export class SidebarSportsService {
  private readonly router = inject(Router);
  private readonly pageScroll = inject(PageScrollManagerService);

  sidemenu: SidemenuSelection = { leagues: [], matches: [] };
  readonly sidemenuChanged = new Subject<SidemenuSelection>();
  readonly shouldClearAllData = new Subject<void>();
  readonly shouldUnselectAllCheckboxes = new Subject<void>();
  private timer?: ReturnType<typeof setTimeout>;

  updateSidemenu(leagues: number[], matches: number[]): void {
    this.sidemenu = { leagues, matches };
    this.sidemenuChanged.next({ leagues, matches });
  }

  clearAll(silent = false): void {
    this.sidemenu = { leagues: [], matches: [] };
    this.shouldClearAllData.next();
    if (!silent) this.sidemenuChanged.next(this.sidemenu);
  }

  unselectAllCheckboxes(): void {
    this.shouldUnselectAllCheckboxes.next();
  }

  /**
   * Makes the app open the selected leagues or live matches whenever the player changes his selection. The page with
   * the leagues is also scrolled to the top.
   */
  initializeScrollInterval(): Subscription {
    const navigation = this.sidemenuChanged.subscribe(({ leagues, matches }) => {
      if (leagues.length) {
        this.pageScroll.preventScroll();
        this.clearTimer();
        this.timer = setTimeout(() => this.pageScroll.scrollToTop(), TIME_TO_SCROLL);
        this.openPage('/en/pre-matches/selected-sports', { leagues: leagues.join() });
      } else if (matches.length) this.openPage('/en/live/conference', { matches: matches.join() });
    });
    navigation.add(() => this.clearTimer());
    return navigation;
  }

  clearTimer(): void {
    clearTimeout(this.timer);
  }

  navigateToConference(): void {
    this.openPage('/en/live/conference');
  }

  private openPage(path: string, queryParams = {}): void {
    void this.router.navigate([path], { queryParams });
  }
}
