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
import type { PlaceBetRequest } from '../placing/place-bet-request';

/** Sports whose top matches fill the combination up. */
const SPORTS = [5, 10, 71] as const;
const TOP_GROUP = -1;

interface ComboLeg {
  readonly match: Match;
  readonly market: Market;
  /** Missing until the player picks one. */
  readonly selection?: Selection;
}

interface ComboOption {
  readonly stake: number;
  readonly possibleWin: number;
}

/**
 * A ready-made combination that is placed with one press, without the betslip. Its legs come from the operator's list
 * and, where that is too short, from the top matches. The player chooses one of a few stakes.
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
  /** Highest allowed stake; below 0: no limit. */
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
  /** The stakes that the sportsbook allows for these selections. */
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
  /** True when the payout tax will take its share of the possible win. */
  readonly showTaxError = computed(() => {
    const threshold = this.settingsService.getTaxFromWinThreshold() ?? 0;
    return threshold > 0 && isTaxedWin(this.taxService.adjustTax(this.chosenStake) * this.totalOdd(), threshold);
  });

  constructor() {
    super();
    this.limitRequests
      .pipe(
        // When the selections change, the request for the stake limit of the earlier ones is cancelled.
        switchMap(() => (this.isComplete() ? this.getLimit().pipe(catchError(() => EMPTY)) : EMPTY)),
      )
      .subscribe(({ limit }) => this.limit.set(limit));
    // Each player has stake limits of his own.
    this.authorizationService.isLoggedIn.subscribe(() => this.prepareOptions());
  }

  /**
   * Makes a combination of `matchesNumber` legs. Those that the operator's list lacks are drawn from the first
   * `matchesToDrawFromNumber` top matches.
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
      // The top matches may come from the cache first; the later answer takes their place.
      .subscribe({ next: (matches) => this.setLegs([...legs, ...this.draw(matches, matchesNumber - legs.length)]) });
  }

  isSelectionActive({ id }: Selection): boolean {
    return this.selections().some((selection) => selection.id === id);
  }

  /** A leg holds one selection: a new one takes the place of the one before. */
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
          bet_items: this.selections().map(({ id, rate }) => ({ id, rate, stake: 0 })),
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

  /** No stake is offered until the stake limit of these very selections is known. */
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
   * A selection that is no longer offered is replaced by a random one of its market. If the market has gone, too,
   * another market takes its place, and the player picks the selection.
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
