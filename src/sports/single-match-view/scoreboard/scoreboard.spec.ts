import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { match } from '../../../offer/store/offer.fixture';
import { MatchesService } from '../../../offer/store/matches.service';
import type { Match } from '../../../records/match.model';
import type { MatchUpdateEvent } from '../../../records/offer-updates.model';
import type { StatsRecord } from '../../../records/stats.model';
import { ScoreboardComponent, type ScoreboardType } from './scoreboard.component';

async function setUp(type: ScoreboardType, sport: string, stats?: StatsRecord, more: Partial<Match> = {}) {
  const matchUpdater = new Subject<MatchUpdateEvent>();
  TestBed.overrideProvider(MatchesService, { useFactory: () => ({ matchUpdater }) });
  const fixture = TestBed.createComponent(ScoreboardComponent);
  const shown = match(1, { sportsGroups: [{ id: 5, name: sport, label: sport }], stats, ...more });
  fixture.componentRef.setInput('type', type);
  fixture.componentRef.setInput('match', shown);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  return {
    /** Sends an update of a match. As in the app, the match object itself is changed before the update is sent. */
    announce: async (changes: Partial<Match>, id = 1) => {
      if (id === 1) Object.assign(shown, changes);
      matchUpdater.next({ action: 'update', match: match(id, changes) });
      await fixture.whenStable();
    },
    show: async (other: Match) => {
      fixture.componentRef.setInput('match', other);
      await fixture.whenStable();
    },
    score: () =>
      [...element.querySelector('.details')!.children].map((part) => part.textContent!.replace(/\s+/g, ' ')).join(' '),
    /** The rows of the statistics table, with a space between the cells. */
    table: () =>
      [...element.querySelectorAll('tr')].map((row) =>
        [...row.children].map((cell) => cell.textContent!.trim() || '·').join(' '),
      ),
    icons: () => element.querySelectorAll('th img').length,
    serving: () => element.querySelector('.player-active')?.textContent,
  };
}

describe('ScoreboardComponent', () => {
  it.each<[string, StatsRecord, string[]]>([
    ['football', { yellowcardScore: '1:2', cornerScore: '4:0' }, ['· · · ·', 'A 1 - 4', 'B 2 - 0']],
    ['tennis', { gameScore: '15:40', set1Score: '6:4', set2Score: '1:0' }, ['Gracz pkt 1 2', 'A 15 6 1', 'B 40 4 0']],
    ['handball', { score: '20:18', periodScore: '8:9', period: 2 }, ['· 1 2', 'A 12 8', 'B 9 9']],
    ['handball', { score: '8:9', periodScore: '8:9', period: 1 }, ['· 1 2', 'A 8 0', 'B 9 0']],
    ['handball', { periodScore: '8:9', period: 2 }, ['· 1 2', 'A - 8', 'B - 9']],
    ['volleyball', { sportKind: 5, set1Score: '25:23' }, ['· 1 2 3 4 5', 'A 25 - - - -', 'B 23 - - - -']],
    ['basketball', { sportKind: 3, set1Score: '9:8' }, ['· 1 2 3 4', 'A 9 - - -', 'B 8 - - -']],
    ['chess', { setCount: 2, set1Score: '1:0', set3Score: '1:0' }, ['· 1 2', 'A 1 -', 'B 0 -']],
    ['chess', {}, ['·', 'A', 'B']],
  ])('fills the columns for %s from %o', async (sport, stats, rows) => {
    expect((await setUp('full', sport, stats)).table()).toEqual(rows);
  });

  it('marks cards and corners, and who serves', async () => {
    const board = await setUp('full', 'football', { sportKind: 1, server: 2 });
    expect([board.icons(), board.serving()]).toEqual([3, 'B']);
  });

  it.each<[ScoreboardType, Partial<Match>, string]>([
    ['short', { stats: { score: '2:1' } }, 'A VS B'],
    ['medium', { stats: { score: '2:1:0' } }, 'A 2 : 1 B'],
    ['full', {}, 'A -- : -- B'],
    ['full', { participants: { home: 'Mistrz ligi' } }, 'Mistrz ligi'],
    ['full', { participants: undefined }, ''],
  ])('shows names and score in the form "%s" for %o', async (type, more, expected) => {
    expect((await setUp(type, 'chess', undefined, more)).score()).toBe(expected);
  });

  it('follows its match, and keeps the last score until another match is shown', async () => {
    const board = await setUp('full', 'chess', { score: '1:0', set1Score: '1:0' }, { isLive: true });
    await board.announce({ stats: { score: '7:7' } }, 2);
    await board.announce({ stats: { score: '1:1', set1Score: '1:1' } });
    expect([board.score(), board.table()[1]]).toEqual(['A 1 : 1 B', 'A 1']);
    await board.announce({ stats: undefined, isLive: false });
    expect([board.score(), board.table()]).toEqual(['A 1 : 1 B', ['· 1', 'A ·', 'B ·']]);
    await board.show(match(2, { isLive: false }));
    expect([board.score(), board.table()]).toEqual(['A -- : -- B', []]);
  });
});
