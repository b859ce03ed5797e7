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
    /* The strip is as high as its cards before they load, so that the lists below stay in place. */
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
   * The first live match fills a phone's screen: its card is rendered first, and the other cards follow when its odds
   * are on the screen.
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
    // When a lost connection is back, the matches are read again: no live update reports those that have ended
    // meanwhile. When the connection opens for the first time, they have just been read.
    const reopened = store.wsService.reopened$.pipe(filter(() => this.isLoaded() && store.wsService.openings > 1));
    merge(interval(UPDATE_INTERVAL), resumed, reopened)
      .pipe(
        startWith(undefined),
        // When a read fails, the cards, or the space reserved for them, stay: cards that come later must not push the
        // odds below them away from the player's thumb.
        switchMap(() =>
          this.source.getDefaultDataMatches(options).pipe(
            retry({
              delay: (_, attempt) => {
                firstOdds.startOtherParts();
                // Cached odds are protected from taps only as long as somebody is subscribed to their list. So the
                // strip stays subscribed between two attempts to read the list.
                const waiting = store.listOf(listKey(options)).pipe(ignoreElements());
                return merge(backoff(attempt), store.wsService.opened$, waiting);
              },
            }),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((records) => {
        // An outright event has no sides that a card could show.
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
   * Subscribes to live updates of this strip's matches. The matches list below does the same, but may load much later.
   * Called only when the whole page has loaded: odds that are followed without a live connection can't be tapped until
   * they have been read again.
   */
  private followLive(options: MatchesListOptions): void {
    if (this.destroyRef.destroyed) return;
    const live = this.source.followLive(options);
    this.destroyRef.onDestroy(() => live.unsubscribe());
  }
}
