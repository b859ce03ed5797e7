import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject, defer, of, throwError } from 'rxjs';
import '../../../public/first-request.js';
import { FirstOdds } from '../../core/page/first-odds.service';
import { MatchesListService } from '../../offer/store/matches-list.service';
import { MatchesReads } from '../../offer/store/matches-reads.service';
import { MatchesService } from '../../offer/store/matches.service';
import { PrimaryMarketTypesService } from '../../offer/store/primary-market-types.service';
import type { Match } from '../../records/match.model';
import { SingleMatchViewService } from '../../offer/addresses/single-match-view.service';
import { SbSportsLiveCarouselComponent } from './sb-sports-live-carousel.component';

const match = (id: number, more: Partial<Match> = {}) =>
  ({
    id,
    isLive: true,
    isVisible: true,
    participants: { home: `H${id}`, away: `A${id}` },
    sportsGroups: [{ id: 5, name: 'Piłka nożna', label: 'football' }],
    stats: { score: '0:0' },
    ...more,
  }) as Match;

describe('SbSportsLiveCarouselComponent', () => {
  const matchUpdater = new Subject();
  const opened$ = new Subject<void>();
  const reopened$ = new Subject<void>();
  const list = new BehaviorSubject<Match[]>([]);
  const followed = new Set<string>();
  const channel = (name: string, id: string) => `${name} ${id}`;
  const store = {
    matchUpdater,
    listOf: () => list,
    subscribeChannel: (name: string, id: string) => followed.add(channel(name, id)),
    wsService: {
      opened$,
      reopened$,
      openings: 0,
      unsubscribe: (name: string, id: string) => followed.delete(channel(name, id)),
    },
  };
  let answer: Match[] | undefined;

  async function start() {
    vi.spyOn(MatchesListService.prototype, 'getDefaultDataMatches').mockReturnValue(
      defer(() => (answer ? of(answer) : throwError(() => new Error('no answer')))),
    );
    TestBed.configureTestingModule({
      providers: [
        { provide: MatchesService, useValue: store },
        { provide: PrimaryMarketTypesService, useValue: { types: () => new Map() } },
        { provide: SingleMatchViewService, useValue: {} },
      ],
    });
    const fixture = TestBed.createComponent(SbSportsLiveCarouselComponent);
    const strip = fixture.nativeElement as HTMLElement;
    const settle = async () => {
      await new Promise((done) => setTimeout(done));
      await fixture.whenStable();
    };
    await settle();
    const names = () => [...strip.querySelectorAll('.qv-card-score > :first-child')].map((name) => name.textContent);
    return { fixture, strip, settle, names: () => names().join(' ') };
  }
  afterEach(() => vi.restoreAllMocks());

  it('shows those of the first three matches that are live, renders the first card first, and keeps their order', async () => {
    answer = [match(5, { participants: undefined }), match(1), match(2, { isLive: false }), match(3), match(4)];
    const { names, settle } = await start();
    expect(names()).toBe('H1');
    await TestBed.inject(FirstOdds).turnOf('other cards');
    await settle();
    expect(names()).toBe('H1 H3');
    for (const isVisible of [false, true]) {
      matchUpdater.next({ action: 'update', match: match(1, { isVisible }) });
      await settle();
      expect(names()).toBe(isVisible ? 'H1 H3' : 'H3');
    }
  });

  it('subscribes to live odds even if the list below does not, and unsubscribes when it is destroyed', async () => {
    answer = [match(1)];
    const { fixture } = await start();
    await TestBed.inject(FirstOdds).idle;
    expect([...followed]).toEqual(['matches live']);
    fixture.destroy();
    expect(followed.size).toBe(0);
  });

  it('keeps its place after a failed read and fills it when the connection is back', async () => {
    answer = undefined;
    const { strip, names, settle } = await start();
    expect(strip.classList).not.toContain('is-empty');
    // The rest of the start page no longer waits for the first odds.
    expect(TestBed.inject(FirstOdds).isOver).toBe(true);
    expect(list.observed).toBe(true);
    answer = [match(1)];
    opened$.next();
    await settle();
    expect(names()).toBe('H1');
  });

  it('drops matches that ended while the connection was lost, and does not reload when the connection opens for the first time', async () => {
    answer = [match(1), match(2)];
    const { names, settle } = await start();
    const open = async () => {
      store.wsService.openings++;
      reopened$.next();
      await settle();
    };
    answer = [match(2)];
    await open();
    expect(names()).toBe('H1');
    await open();
    expect(names()).toBe('H2');
  });

  it('requests the same matches as the script that runs before the app', async () => {
    answer = [match(1)];
    await start();
    const [{ limit, isLive }] = vi.mocked(MatchesListService.prototype.getDefaultDataMatches).mock.lastCall!;
    const { url, params } = TestBed.inject(MatchesReads).top(limit!, isLive);
    expect(`${url}?${params.toString()}`).toBe(globalThis.quorvaFirstRequest?.address);
  });
});
