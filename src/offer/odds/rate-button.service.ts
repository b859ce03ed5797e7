import { type DestroyRef, Service, type Signal, type WritableSignal, inject, signal, untracked } from '@angular/core';
import { Observable, Subject, type Subscription } from 'rxjs';
import type { Market, Rate, Selection } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { RateButtonData } from './rate-button-data.model';
import { marketFreshness, matchFreshness } from '../store/freshness';
import { RefCountedCache } from '../store/ref-counted-cache';
import { MatchesService } from '../store/matches.service';
import { StaleMatches } from '../store/stale-matches.service';
import { FlashEnd } from './flash-end';
import { PickedSelections } from './picked-selections';
import { RateService } from './rate.service';

/** The market and selection objects that a tap on an odds button sends to the betslip. */
interface OddsCopy {
  market: Market;
  selection: Selection;
}

interface ButtonsOfMatch {
  updates?: Subscription;
  buttons: Set<Button>;
  isSuspended: boolean;
  /** How recent `isSuspended` is, as a number from `matchFreshness()`. Older updates are ignored. */
  freshness: number;
}

interface Button {
  selectionId: number;
  matchId: number;
  ofMatch: ButtonsOfMatch;
  data: WritableSignal<RateButtonData>;
  /** Emits each new state of the button. For services only; views read `data`. */
  changes: Subject<RateButtonData>;
  copies: Set<OddsCopy>;
  isMarketSuspended: boolean;
  isSelectionSuspended: boolean;
  freshness: number;
}

/**
 * Holds one state for each selection, shared by all odds buttons of this selection. The state is deleted 5 s after the
 * last view or service has stopped following it.
 */
@Service()
export class RateButtonService {
  private readonly matchesService = inject(MatchesService);
  private readonly rateService = inject(RateService);
  private readonly picked = inject(PickedSelections);
  private readonly flashEnd = inject(FlashEnd);
  private readonly stale = inject(StaleMatches).ids;

  private readonly buttons = new RefCountedCache<number, Button>((button) => {
    button.ofMatch.buttons.delete(button);
    this.matches.release(button.matchId);
  });
  private readonly matches = new RefCountedCache<number, ButtonsOfMatch>(({ updates }) => updates?.unsubscribe());
  private readonly copiesByView = new WeakMap<DestroyRef, Map<number, OddsCopy>>();

  constructor() {
    this.matchesService.marketUpdater.subscribe(({ market }) => this.takeMarket(market));
    this.rateService.type.subscribe((rateType) => {
      for (const button of this.buttons.values()) publish(button, { rateType });
    });
    this.stale.subscribe((ids) => {
      for (const button of this.buttons.values()) publish(button, { isStale: ids.has(button.matchId) });
    });
    this.picked.ids.subscribe((ids) => {
      for (const button of this.buttons.values()) publish(button, { isActive: ids.has(button.selectionId) });
    });
  }

  /** For views: the button's state as a signal, which is kept up to date until the view is destroyed. */
  follow(match: Match, market: Market, selection: Selection, until: DestroyRef): Signal<RateButtonData> {
    // Views call this method inside a computed signal. `untracked` keeps that signal from depending on the button's
    // state. Angular also forbids changing signals there without `untracked`.
    return untracked(() => {
      const followed = this.followedBy(until);
      const copy = followed.get(selection.id);
      if (copy) return this.renew(copy, match, market, selection).data;
      const { button, copy: added } = this.addCopy(match, market, selection);
      followed.set(selection.id, added);
      return button.data;
    });
  }

  getRateButtonSubject(match: Match, market: Market, selection: Selection): Observable<RateButtonData> {
    return new Observable((subscriber) => {
      const { button, copy } = this.addCopy(match, market, selection);
      subscriber.next(untracked(button.data));
      const changes = button.changes.subscribe(subscriber);
      return () => {
        changes.unsubscribe();
        this.removeCopy(copy);
      };
    });
  }

  /**
   * Sends a tapped selection to the betslip, unless its button is disabled. In older browsers, a tap on a disabled
   * button still reaches the parent element.
   */
  tap(match: Match, market: Market, selection: Selection | undefined): void {
    const button = selection && untracked(() => this.buttons.peek(selection.id)?.data());
    if (!selection || button?.isSuspended || button?.isStale) return;
    this.picked.addSelection.next({ selection, market, match });
  }

  private followedBy(view: DestroyRef): Map<number, OddsCopy> {
    let followed = this.copiesByView.get(view);
    if (!followed) {
      const copies = (followed = new Map<number, OddsCopy>());
      this.copiesByView.set(view, copies);
      view.onDestroy(() => copies.forEach((copy) => this.removeCopy(copy)));
    }
    return followed;
  }

  private addCopy(match: Match, market: Market, selection: Selection): { button: Button; copy: OddsCopy } {
    const button = this.buttons.take(selection.id, () => this.createButton(match, market, selection));
    const copy = { market, selection };
    button.copies.add(copy);
    this.flashEnd.expectMarks();
    this.renew(copy, match, market, selection);
    return { button, copy };
  }

  private removeCopy(copy: OddsCopy): void {
    this.buttons.peek(copy.selection.id)?.copies.delete(copy);
    this.buttons.release(copy.selection.id);
  }

  /**
   * Called with the market and selection objects that a view wants to show. If their odds are newer than the button's,
   * the button is updated. If their odds are older, the objects are updated.
   */
  private renew(copy: OddsCopy, match: Match, market: Market, selection: Selection): Button {
    const button = this.buttons.peek(selection.id) as Button;
    Object.assign(copy, { market, selection });
    takeSuspension(button.ofMatch, match);
    if (marketFreshness(market) > button.freshness) takeSelection(button, market, selection);
    else bringUpToDate(copy, button);
    return button;
  }

  private createButton(match: Match, market: Market, selection: Selection): Button {
    const ofMatch = this.matches.take(match.id, () => {
      const created: ButtonsOfMatch = {
        buttons: new Set(),
        isSuspended: !!match.isSuspended,
        freshness: matchFreshness(match),
      };
      created.updates = this.matchesService.getMatchSubject(match.id).subscribe((update) => {
        takeSuspension(created, update);
        for (const primary of update.primaryMarkets) this.takeMarket(primary);
      });
      return created;
    });
    const button: Button = {
      selectionId: selection.id,
      matchId: match.id,
      ofMatch,
      data: signal({
        name: selection.name,
        rate: selection.rate,
        ...marksOf(selection.rate),
        rateType: this.rateService.type.value,
        isActive: this.picked.ids.value.has(selection.id),
        isSuspended: ofMatch.isSuspended || !!market.isSuspended || !!selection.isSuspended,
        isStale: this.stale.value.has(match.id),
      }),
      changes: new Subject(),
      copies: new Set(),
      isMarketSuspended: !!market.isSuspended,
      isSelectionSuspended: !!selection.isSuspended,
      freshness: marketFreshness(market),
    };
    ofMatch.buttons.add(button);
    return button;
  }

  private takeMarket(market: Market): void {
    this.flashEnd.expectMarks();
    const freshness = marketFreshness(market);
    for (const selection of market.selections) {
      const button = this.buttons.peek(selection.id);
      // The subscription to a match first emits its last known state, which may be older than the data that the page
      // has loaded.
      if (button && freshness >= button.freshness) takeSelection(button, market, selection);
    }
  }
}

const marksOf = (rate: Rate) => ({ isIncreased: !!rate?.isIncreased, isDecreased: !!rate?.isDecreased });

function takeSuspension(ofMatch: ButtonsOfMatch, match: Match): void {
  const freshness = matchFreshness(match);
  if (freshness < ofMatch.freshness) return;
  ofMatch.freshness = freshness;
  if (ofMatch.isSuspended === !!match.isSuspended) return;
  ofMatch.isSuspended = !!match.isSuspended;
  for (const button of ofMatch.buttons) publish(button, {});
}

function takeSelection(button: Button, market: Market, selection: Selection): void {
  const { rate, name } = selection;
  const before = untracked(button.data);
  const isMarketSuspended = !!market.isSuspended;
  const isSelectionSuspended = !!selection.isSuspended;
  button.freshness = marketFreshness(market);
  // Skips unchanged buttons to save time: most live updates change only a few of a match's odds.
  if (
    rate === before.rate &&
    isMarketSuspended === button.isMarketSuspended &&
    isSelectionSuspended === button.isSelectionSuspended
  )
    return;
  Object.assign(button, { isMarketSuspended, isSelectionSuspended });
  // Live updates don't contain the names of selections, so the known name is kept.
  publish(button, Object.assign(marksOf(rate), { rate, name: name ?? before.name }));
  for (const copy of button.copies) bringUpToDate(copy, button);
}

/** A tap sends these market and selection objects to the betslip, so they must have the same odds as the button. */
function bringUpToDate({ market, selection }: OddsCopy, button: Button): void {
  market.isSuspended = button.isMarketSuspended;
  selection.isSuspended = button.isSelectionSuspended;
  selection.rate = untracked(button.data).rate;
}

function publish(button: Button, change: Partial<RateButtonData>): void {
  const before = untracked(button.data);
  const data = Object.assign({}, before, change);
  data.isSuspended = button.ofMatch.isSuspended || button.isMarketSuspended || button.isSelectionSuspended;
  if (isSame(before, data)) return;
  button.data.set(data);
  button.changes.next(data);
}

const isSame = (a: RateButtonData, b: RateButtonData): boolean =>
  a.rate === b.rate &&
  a.isSuspended === b.isSuspended &&
  a.isActive === b.isActive &&
  a.isStale === b.isStale &&
  a.rateType === b.rateType &&
  a.name === b.name;
