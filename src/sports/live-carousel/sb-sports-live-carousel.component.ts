import { Component, DestroyRef, afterRenderEffect, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter, ignoreElements, interval, merge, retry, startWith, switchMap } from 'rxjs';
import { FirstOdds } from '../../core/page/first-odds.service';
import type { MatchesListOptions } from '../../offer/store/matches-list-options.model';
import { MatchesListService, listKey } from '../../offer/store/matches-list.service';
import { MatchesService } from '../../offer/store/matches.service';
import { onAppResume } from '../../core/live/on-app-resume';
import { backoff } from '../../core/requests/backoff';
import { takeOverLiveState } from '../../offer/store/live-state';
import { followRecord } from '../../offer/store/record-changes';
import { Match } from '../../records/match.model';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { SbSportsLiveCarouselSingleElementComponent } from './sb-sports-live-carousel-single-element.component';

const UPDATE_INTERVAL = 180_000;
const MATCHES_LIMIT = 3;

/** The start page's strip of live matches. */
@Component({
  selector: '.sb-sports-live-carousel',
  imports: [SbSportsLiveCarouselSingleElementComponent],
  host: { class: 'qv-live-row', '[class.is-empty]': 'isLoaded() && !cards().length' },
  template: `
    @for (match of cards(); track match.id) {
      <article
        class="sb-sports-live-carousel-single-element"
        [class.is-suspended]="match.isSuspended"
        [match]="match"
      ></article>
    }
  `,
  styles: `
    /* Reserves the height of the cards until they have loaded, so that the lists below don't move. */
    :host {
      min-height: 12.25rem;
    }
    :host(.is-empty) {
      display: none;
    }
  `,
})
export class SbSportsLiveCarouselComponent {
  private readonly source = inject(MatchesListService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly firstOdds = inject(FirstOdds);
  private readonly matches = signal<Match[]>([]);
  protected readonly isLoaded = signal(false);
  /**
   * Whether the cards after the first one are rendered. The first card fills a phone's screen, so the others wait until
   * its odds are visible.
   */
  private readonly areOthersWanted = signal(this.firstOdds.isOver);
  protected readonly cards = computed(() => {
    const shown = this.matches()
      .slice(0, MATCHES_LIMIT)
      .filter((match) => followRecord(match).isLive && match.isVisible);
    return this.areOthersWanted() ? shown : shown.slice(0, 1);
  });

  constructor() {
    const { firstOdds } = this;
    void firstOdds.turnOf('other cards').then(() => this.areOthersWanted.set(true));
    afterRenderEffect(() => {
      if (this.cards().length) firstOdds.onOddsRendered();
      else if (this.isLoaded()) firstOdds.startOtherParts();
    });
    const tapShield = inject(TapShieldService);
    const store = inject(MatchesService);
    const options = { wsChannel: 'matches', parentId: 1, top: true, limit: 15, isLive: true };
    const resumed = new Subject<void>();
    onAppResume(() => resumed.next());
    // After a lost connection the matches are reloaded, because no live update reports those that have ended in the
    // meantime. The first connection is ignored: the matches have just been loaded.
    const reopened = store.wsService.reopened$.pipe(filter(() => this.isLoaded() && store.wsService.openings > 1));
    merge(interval(UPDATE_INTERVAL), resumed, reopened)
      .pipe(
        startWith(undefined),
        // If a request fails, this strip keeps its height, so that the odds below don't move under the player's thumb.
        switchMap(() =>
          this.source.getDefaultDataMatches(options).pipe(
            retry({
              delay: (_, attempt) => {
                firstOdds.startOtherParts();
                // Players must not tap cached odds before the server has confirmed them. The store blocks such taps
                // only in lists that are in use, and a subscription keeps the list in use.
                const keepSubscribed = store.listOf(listKey(options)).pipe(ignoreElements());
                return merge(backoff(attempt), store.wsService.opened$, keepSubscribed);
              },
            }),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((records) => {
        // Outright events have no teams that a card could show.
        const matches = records.filter(({ participants }) => participants).map((record) => new Match(record));
        this.source.initMatchesStats(matches);
        if (this.isLoaded()) tapShield.guard();
        this.matches.set(matches);
        if (!this.isLoaded()) void firstOdds.idle.then(() => this.followLive(options));
        this.isLoaded.set(true);
      });
    store.matchUpdater.pipe(takeUntilDestroyed()).subscribe(({ action, match }) => {
      const listed = action === 'update' && this.matches().find(({ id }) => id === match.id);
      if (listed && takeOverLiveState(listed, match, this.source)) tapShield.guard();
    });
  }

  /**
   * Subscribes to live updates of this strip's matches. If the live connection opens only after subscribing, the
   * matches are loaded again, and nobody can tap their odds meanwhile. So call this after the whole page has loaded,
   * when the connection is usually open.
   */
  private followLive(options: MatchesListOptions): void {
    if (this.destroyRef.destroyed) return;
    const live = this.source.followLive(options);
    this.destroyRef.onDestroy(() => live.unsubscribe());
  }
}
