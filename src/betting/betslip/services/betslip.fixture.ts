import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, type TestRequest, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject, of } from 'rxjs';
import { Command } from '../../../core/requests/command';
import { WebsocketService } from '../../../core/live/websocket.service';
import { type FoundMatch, MatchesService } from '../../../offer/store/matches.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { ClientService } from '../../../session/client.service';
import { SettingsService } from '../../../core/sportsbook/settings.service';
import { type BetsReason, Type } from '../../../records/betslip.enums';
import type { BetslipSelection } from '../../../offer/odds/betslip-selection.model';
import type { Market, Selection } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import type { MarketUpdateEvent, MatchUpdateEvent } from '../../../records/offer-updates.model';
import type { MyBet } from '../../../records/my-bet.model';
import type { ClientRecord, SystemSettings } from '../../../records/system-settings.model';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ToggleService } from '../toggle.service';
import { BetsService } from './bets/bets.service';
import { BetslipService } from './bets/betslip.service';
import { TypeSingleService } from './types/type-single.service';
import { TypeService } from './types/type.service';

const NO_ONE: ClientRecord = {
  odds_betslip_behavior: 'none',
  balance: { bonus_win_multiplier: 1, bonus_money: 0, real_money: 0, currency_code: 'PLN', bonus_expire: '' },
};

/** A minimal coupon that the app accepts as placed. */
export const coupon = {
  id: 1,
  uuid: 'U',
  type: 'single',
  bets: [{ betItems: [] }],
  totalStake: {},
  possibleWinnings: {},
} as unknown as MyBet;

interface OfferOptions {
  odds?: number;
  fractional?: string;
  match?: number;
  isLive?: boolean;
  isSuspended?: boolean;
}

export class BetslipFixture {
  readonly offer = new Map<number, BetslipSelection>();
  readonly reasons: BetsReason[] = [];
  readonly isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  readonly currency = new BehaviorSubject<string | undefined>(undefined);
  readonly opened$ = new Subject<void>();
  readonly reopened$ = new Subject<void>();
  readonly channels = { subscribeChannel: vi.fn(), unsubscribeChannel: vi.fn() };
  readonly matchUpdater = new Subject<Partial<MatchUpdateEvent>>();
  readonly marketUpdater = new Subject<Partial<MarketUpdateEvent>>();
  readonly navigateToAcceptNewTerms = vi.fn();
  readonly intervalBalanceRequest = vi.fn();
  readonly setOddsChange = vi.fn((): Command => new Command(() => of({})));
  settings: Partial<SystemSettings> = {
    oddsFormat: 'decimal',
    betslip: { defaultCurrency: 'PLN', minimumStakes: { PLN: 2 }, ebetslip: true },
    tax: { stake: 0.12, country: 'pl' },
  };
  client: ClientRecord = NO_ONE;
  isOnline = true;
  readonly userType = signal<string | null>('p');
  areTermsAccepted = true;
  readonly backend: HttpTestingController;

  constructor() {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        {
          provide: AuthorizationService,
          useValue: {
            isLoggedIn: this.isLoggedIn,
            userType: this.userType,
            currency: this.currency,
            intervalBalanceRequest: this.intervalBalanceRequest,
            isLoggedInAsMerchant: () => !!this.isLoggedIn.value && this.userType() === 'm',
            isLoggedInAsTerminal: () => !!this.isLoggedIn.value && this.userType() === 't',
            checkNewTermsHasBeenAccepted: () => this.areTermsAccepted,
          },
        },
        {
          provide: SettingsService,
          useValue: {
            getSettings: () => (this.isOnline ? Promise.resolve(this.settings) : Promise.reject(new Error('offline'))),
          },
        },
        {
          provide: ClientService,
          useValue: {
            getClient: () => (this.isOnline ? Promise.resolve(this.client) : Promise.reject(new Error('offline'))),
            setOddsChange: this.setOddsChange,
          },
        },
        { provide: WebsocketService, useValue: { opened$: this.opened$, reopened$: this.reopened$ } },
        {
          provide: MatchesService,
          useValue: {
            ...this.channels,
            matchUpdater: this.matchUpdater,
            marketUpdater: this.marketUpdater,
            findMatch: (id: number) => Promise.resolve(this.findMatch(id)),
          },
        },
        { provide: NavigationService, useValue: { navigateToAcceptNewTerms: this.navigateToAcceptNewTerms } },
      ],
    });
    this.backend = TestBed.inject(HttpTestingController);
    TestBed.inject(PlayerSession).change('gracz');
  }

  /** Starts the betslip, opens its panel and waits until the settings are loaded. */
  async start(): Promise<this> {
    TestBed.inject(ToggleService).betslipActive = true;
    TestBed.inject(BetsService).betsChanged.subscribe(({ reason }) => this.reasons.push(reason));
    TestBed.inject(BetslipService);
    await this.settle();
    return this;
  }

  /** Adds a selection to the offer. */
  offers(
    id: number,
    { odds = 2, fractional = '1/1', match: matchId = id * 10, ...flags }: OfferOptions = {},
  ): BetslipSelection {
    const selection: Selection = {
      id,
      name: `s${id}`,
      isSuspended: !!flags.isSuspended,
      rate: { decimal: odds, fractional },
    };
    const market = {
      id: id * 100,
      name: `m${id}`,
      matchId,
      isSuspended: false,
      selections: [selection],
    } as unknown as Market;
    const match = {
      id: matchId,
      date: new Date(Date.now() + 3_600_000).toISOString(),
      isLive: !!flags.isLive,
      isSuspended: false,
      participants: { home: 'A', away: 'B' },
      sportsGroups: [{ id: 5, name: 'Football', label: 'football' }],
    } as unknown as Match;
    const offered = { selection, market, match };
    this.offer.set(id, offered);
    return offered;
  }

  tap(id: number): void {
    TestBed.inject(BetslipService).addNewSelection(this.offer.get(id) ?? this.offers(id));
  }

  /**
   * Picks one bet for each of the odds, and then chooses the bet type. Responds to all validation requests with
   * `validation`.
   */
  async holds(type: Type, odds: readonly number[], validation: object = {}): Promise<void> {
    odds.forEach((one, index) => {
      this.offers(index + 1, { odds: one });
      this.tap(index + 1);
    });
    await this.validated(validation);
    TestBed.inject(TypeService).setActiveType(type);
    await this.validated(validation);
  }

  /** Picks one bet at odds of 2 and stakes 10 on it. */
  async single(): Promise<void> {
    await this.holds(Type.Single, [2]);
    TestBed.inject(TypeSingleService).enterTotalStake(10);
  }

  /** Returns the bet placement requests that were sent since the last call. */
  posted(): TestRequest[] {
    return this.backend.match(({ method, url }) => method === 'POST' && url.endsWith('/betslip/'));
  }

  /**
   * Responds to all pending validation requests, and to those that follow from the responses. Returns the end of each
   * URL, after "validate/".
   */
  async validated(answer: object = {}): Promise<string[]> {
    const asked: string[] = [];
    for (;;) {
      await this.settle();
      const requests = this.backend.match(({ url }) => url.includes('/validate/')).filter((one) => !one.cancelled);
      if (requests.length === 0) return asked;
      for (const request of requests) {
        asked.push(request.request.urlWithParams.split('/validate/')[1] ?? '');
        request.flush(request.request.url.includes('/system/') && !Array.isArray(answer) ? [] : answer);
      }
    }
  }

  request(path: string): TestRequest {
    return this.backend.expectOne(({ url }) => url.endsWith(path));
  }

  /** Runs all pending promises, effects and timers without a delay. */
  async settle(): Promise<void> {
    await vi.advanceTimersByTimeAsync(0);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(0);
  }

  private findMatch(id: number): FoundMatch {
    if (!this.isOnline) return { state: 'unreachable' };
    const own = [...this.offer.values()].filter(({ match }) => match.id === id);
    const [first] = own;
    if (!first) return { state: 'unknown' };
    return { state: 'found', match: { ...first.match, markets: own.map(({ market }) => market) } as Match };
  }
}
