import { Service, computed, inject, signal } from '@angular/core';
import { EMPTY, type Observable, Subject, catchError, firstValueFrom, switchMap } from 'rxjs';
import { CmsService } from '../../../../core/content/cms.service';
import type { QuickCombination } from '../../../../core/content/documents';
import { HelperService } from '../../../../core/text/helper.service';
import { MatchesService } from '../../../../offer/store/matches.service';
import { AuthorizationService } from '../../../../session/authorization.service';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import { isTaxedWin } from '../../../../core/money/money';
import type { Market, Selection } from '../../../../records/market.model';
import type { Match } from '../../../../records/match.model';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { multiplierOf } from '../money/odds';
import { TaxService } from '../money/tax.service';
import { BetSender } from '../placing/bet-sender.service';
import { type PlaceBetRequest, withoutMarks } from '../placing/place-bet-request';

/** Ids of the sports whose top matches are used if the operator's list is too short. */
const SPORTS = [5, 10, 71] as const;
const TOP_GROUP = -1;

interface ComboLeg {
  readonly match: Match;
  readonly market: Market;
  /** Undefined until the player picks a selection. */
  readonly selection?: Selection;
}

interface ComboOption {
  readonly stake: number;
  readonly possibleWin: number;
}

/**
 * A ready-made combination that the player can place without the betslip. The matches come from the operator's list. If
 * that list is too short, top matches are added.
 */
@Service()
export class ComboWidgetService extends BaseApiService {
  private readonly cmsService = inject(CmsService);
  private readonly matchesService = inject(MatchesService);
  private readonly helperService = inject(HelperService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly taxService = inject(TaxService);
  private readonly sender = inject(BetSender);
  private readonly legs = signal<readonly ComboLeg[]>([]);
  /** Highest allowed stake. A negative number means no limit, and undefined means that the limit isn't known yet. */
  private readonly limit = signal<number | undefined>(undefined);
  private readonly limitRequests = new Subject<void>();
  private matchesNumber = 0;

  readonly defaultStakes = [5, 10, 25, 50, 100] as const;
  /** Index of the chosen stake in `defaultStakes`. */
  readonly chosenOptionId = signal(1);
  readonly data = this.legs.asReadonly();
  readonly selections = computed(() => this.data().flatMap(({ selection }) => selection ?? []));

  readonly totalOdd = computed(() => {
    const format = this.settingsService.getRateFormat();
    return this.selections().reduce((product, { rate }) => product * multiplierOf(rate, format), 1);
  });
  readonly options = computed<readonly ComboOption[]>(() => {
    const limit = this.limit();
    if (limit === undefined) return [];
    return this.defaultStakes
      .filter((stake) => limit < 0 || stake <= limit)
      .map((stake) => ({
        stake,
        possibleWin: this.taxService.adjustExtraTax(this.taxService.adjustTax(stake) * this.totalOdd()),
      }));
  });
  /** Whether the possible win is high enough for the payout tax. */
  readonly showTaxError = computed(() => {
    const threshold = this.settingsService.getTaxFromWinThreshold() ?? 0;
    return threshold > 0 && isTaxedWin(this.taxService.adjustTax(this.chosenStake) * this.totalOdd(), threshold);
  });

  constructor() {
    super();
    this.limitRequests
      .pipe(
        // If the selections change, `switchMap` cancels the request for the old stake limit.
        switchMap(() => (this.isComplete() ? this.getLimit().pipe(catchError(() => EMPTY)) : EMPTY)),
      )
      .subscribe(({ limit }) => this.limit.set(limit));
    // Stake limits depend on the player, so the limit is loaded again after each login or logout.
    this.authorizationService.isLoggedIn.subscribe(() => this.prepareOptions());
  }

  /**
   * Creates a combination of `matchesNumber` matches from the operator's list. If the list is too short, the rest are
   * drawn at random from the first `matchesToDrawFromNumber` top matches.
   */
  async init(matchesNumber: number, matchesToDrawFromNumber: number): Promise<void> {
    this.matchesNumber = matchesNumber;
    const rows = await firstValueFrom(this.cmsService.getCombobox()).catch(() => []);
    const listed = await Promise.all(rows.map((row) => this.legOf(row))).catch(() => undefined);
    if (!listed) return;
    const legs = listed.flatMap((leg) => leg ?? []);
    this.setLegs(legs);
    if (legs.length >= matchesNumber) return;
    for (const sport of SPORTS) this.matchesService.subscribeChannel('matches', sport, { isLive: false });
    this.matchesService
      .topMatchesSubscription(matchesToDrawFromNumber, false, SPORTS.map((sport) => `matches_${sport}`).join(','))
      // May emit twice: first the cached top matches, then the current ones. The second list replaces the first.
      .subscribe({ next: (matches) => this.setLegs([...legs, ...this.draw(matches, matchesNumber - legs.length)]) });
  }

  isSelectionActive({ id }: Selection): boolean {
    return this.selections().some((selection) => selection.id === id);
  }

  /** Picks a selection. It replaces any other selection from the same market. */
  selectSelection(selection: Selection): void {
    this.setLegs(
      this.legs().map((leg) =>
        leg.market.selections.some(({ id }) => id === selection.id) ? { ...leg, selection } : leg,
      ),
    );
  }

  unselectSelection({ id }: Selection): void {
    this.setLegs(this.legs().map((leg) => (leg.selection?.id === id ? { ...leg, selection: undefined } : leg)));
  }

  placeBet(): void {
    if (this.sender.isAnswerAwaited()) return;
    if (!this.authorizationService.checkNewTermsHasBeenAccepted()) {
      void this.navigationService.navigateToAcceptNewTerms();
      return;
    }
    this.sender.send(this.prepareData(), 'comboWidget');
  }

  private get chosenStake(): number {
    return this.defaultStakes[this.chosenOptionId()] ?? 0;
  }

  private prepareData(): PlaceBetRequest {
    return {
      bet_mode: 'real',
      bets: [
        {
          bet_items: this.selections().map(({ id, rate }) => ({ id, rate: withoutMarks(rate), stake: 0 })),
          total_stake: this.chosenStake,
          type: 'combi',
        },
      ],
      currency: this.settingsService.getCurrency(),
      rate_type: this.settingsService.getStringRateFormat(),
      type: 'combi',
    };
  }

  private isComplete(): boolean {
    return this.matchesNumber > 0 && this.selections().length >= this.matchesNumber;
  }

  private setLegs(legs: readonly ComboLeg[]): void {
    this.legs.set(legs);
    this.prepareOptions();
  }

  /** Hides all stakes until the highest allowed stake for the current selections is known. */
  private prepareOptions(): void {
    this.limit.set(undefined);
    this.limitRequests.next();
  }

  private getLimit(): Observable<{ limit: number }> {
    const ids = this.selections().map(({ id }) => id);
    const address = `${this.url}${this.betslipUrl}validate/combi/?selections=${ids.join(',')}`;
    return this.http.get<{ limit: number }>(address, { withCredentials: true });
  }

  /**
   * Finds the match, market and selection of an entry in the operator's list. If the selection is no longer offered,
   * another one from the same market is drawn at random. If the market is gone as well, another market of the match is
   * drawn, and the player picks a selection from it.
   */
  private async legOf({ matchId, marketId, selectedSelectionId }: QuickCombination): Promise<ComboLeg | undefined> {
    const match = await this.matchesService.getMatch(Number(matchId));
    const markets = match.markets ?? [];
    const listed = markets.find(({ id }) => id === marketId);
    const market = listed ?? this.getRandom(markets);
    if (!market) return undefined;
    const selection = listed?.selections.find(({ id }) => id === selectedSelectionId);
    return { match, market, selection: selection ?? (listed && this.getRandom(listed.selections)) };
  }

  private draw(matches: readonly Match[], count: number): ComboLeg[] {
    const candidates = matches.filter(
      ({ group, primaryMarkets }) => group?.id === TOP_GROUP && primaryMarkets.length > 0,
    );
    return this.helperService
      .shuffle(candidates)
      .slice(0, count)
      .map((match) => {
        const market = match.primaryMarkets[0] as Market;
        return { match, market, selection: this.getRandom(market.selections) };
      });
  }

  private getRandom<T>(list: readonly T[]): T | undefined {
    return list[Math.floor(Math.random() * list.length)];
  }
}
