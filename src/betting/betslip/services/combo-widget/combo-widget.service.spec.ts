import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, EMPTY, Subject, of } from 'rxjs';
import { CmsService } from '../../../../core/content/cms.service';
import { MatchesService } from '../../../../offer/store/matches.service';
import { AuthorizationService } from '../../../../session/authorization.service';
import { SettingsService } from '../../../../core/sportsbook/settings.service';
import type { Match } from '../../../../records/match.model';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { BetSender } from '../placing/bet-sender.service';
import { ComboWidgetService } from './combo-widget.service';

const matchAt = (id: number, ...odds: number[]): Match => {
  const selections = odds.map((decimal, index) => ({ id: id * 10 + index, rate: { decimal }, isSuspended: false }));
  const market = { id: id * 100, matchId: id, selections };
  return { id, group: { id: -1 }, markets: [market], primaryMarkets: [market] } as unknown as Match;
};

describe('a quick combination', () => {
  const topMatches = new Subject<Match[]>();
  const placing = { isAnswerAwaited: () => false, send: vi.fn() };
  let widget: ComboWidgetService;
  let backend: HttpTestingController;
  let areTermsAccepted = true;

  beforeEach(() => {
    const listed = new Map([1, 2].map((id) => [id, matchAt(id, 1.5, 2)]));
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        {
          provide: CmsService,
          useValue: {
            getCombobox: () =>
              of([
                { matchId: '1', marketId: 100, selectedSelectionId: 11 },
                { matchId: 2, marketId: 999, selectedSelectionId: 20 },
              ]),
          },
        },
        {
          provide: MatchesService,
          useValue: {
            getMatch: (id: number) => Promise.resolve(listed.get(id)),
            topMatchesSubscription: () => topMatches,
            subscribeChannel: vi.fn(),
            matchUpdater: EMPTY,
            marketUpdater: EMPTY,
          },
        },
        {
          provide: AuthorizationService,
          useValue: {
            isLoggedIn: new BehaviorSubject(true),
            currency: new BehaviorSubject('PLN'),
            checkNewTermsHasBeenAccepted: () => areTermsAccepted,
          },
        },
        {
          provide: SettingsService,
          useValue: { getSettings: () => Promise.resolve({ oddsFormat: 'decimal', betslip: {}, tax: { stake: 0 } }) },
        },
        { provide: BetSender, useValue: placing },
        { provide: NavigationService, useValue: { navigateToAcceptNewTerms: vi.fn() } },
      ],
    });
    widget = TestBed.inject(ComboWidgetService);
    backend = TestBed.inject(HttpTestingController);
  });

  const limited = (limit: number) => backend.expectOne(({ url }) => url.includes('validate/combi')).flush({ limit });

  it.each([
    { limit: -1, stakes: [5, 10, 25, 50, 100] },
    { limit: 30, stakes: [5, 10, 25] },
    { limit: 0, stakes: [] },
  ])('offers the stakes within a limit of $limit once every leg has a selection', async ({ limit, stakes }) => {
    await widget.init(2, 5);
    // The market of the second match is no longer offered, so no selection is chosen for this match.
    expect(widget.selections().map(({ id }) => id)).toEqual([11]);
    expect(widget.options()).toEqual([]);
    widget.selectSelection(widget.data()[1]!.market.selections[0]!);
    limited(limit);
    expect(widget.options().map(({ stake }) => stake)).toEqual(stakes);
    if (stakes.length) expect(widget.options()[1]).toEqual({ stake: 10, possibleWin: 30 });
  });

  it('draws missing legs once: a second answer takes the place of the first', async () => {
    await widget.init(3, 5);
    topMatches.next([matchAt(3, 2), matchAt(4, 2)]);
    topMatches.next([matchAt(5, 2), matchAt(6, 2)]);
    expect(widget.data()).toHaveLength(3);
    expect([5, 6]).toContain(widget.data()[2]!.match.id);
  });

  it('posts nothing before new terms are accepted', async () => {
    await widget.init(1, 5);
    areTermsAccepted = false;
    widget.placeBet();
    expect(placing.send).not.toHaveBeenCalled();
    areTermsAccepted = true;
    widget.placeBet();
    const bets = [{ total_stake: 10, bet_items: [{ id: 11, stake: 0 }] }];
    expect(placing.send).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ type: 'combi' }), 'comboWidget');
    expect(placing.send.mock.calls[0]?.[0]).toMatchObject({ bets });
  });
});
