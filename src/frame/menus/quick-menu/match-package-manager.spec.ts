import type { Match } from '../../../records/match.model';
import type { SportsGroup } from '../../../records/sports-group.model';
import { MatchPackageManager } from './match-package-manager';

const football = { id: 5, name: 'Piłka nożna', label: 'football' };
const tennis = { id: 10, name: 'Tenis', label: 'tennis' };
const match = (id: number, group = football, state: Partial<Match> = {}) =>
  ({ id, group, isLive: true, isVisible: true, isPre: false, isSuspended: false, ...state }) as Match;
const sport = (group: typeof football, live: number) => ({ ...group, count: { live, prematch: 9 } }) as SportsGroup;

function setUp() {
  const stored = [match(1, tennis), match(2), match(3, { id: 99, name: '?', label: '?' }), match(4)];
  const manager = new MatchPackageManager(stored, [sport(football, 2), sport(tennis, 1)]);
  const numbers = () =>
    manager.packages.map(({ sportsGroup, group }) => [sportsGroup.id, sportsGroup.count.live, group.matches.length]);
  return { manager, stored, numbers };
}

describe('MatchPackageManager', () => {
  it('groups by sport, ascending, without sports that aren’t on offer', () => {
    expect(setUp().numbers()).toEqual([[5, 2, 2], [10, 1, 1]]); // prettier-ignore
  });

  it.each<{ name: string; notices: Match[]; football: number[] }>([
    {
      name: 'a match that hides, however often it says so, once',
      notices: [1, 2].map(() => match(2, football, { isVisible: false })),
      football: [5, 1, 1],
    },
    {
      name: 'one that hides and comes back',
      notices: [match(2, football, { isVisible: false }), match(2)],
      football: [5, 2, 2],
    },
    { name: 'a new match', notices: [match(7), match(7)], football: [5, 3, 3] },
    {
      name: 'no hidden new match',
      notices: [1, 2, 3].map(() => match(7, football, { isVisible: false })),
      football: [5, 2, 2],
    },
    {
      name: 'a hidden new match that becomes visible, once',
      notices: [match(7, football, { isVisible: false }), match(7)],
      football: [5, 3, 3],
    },
    {
      name: 'no match that is still to come',
      notices: [match(7, football, { isLive: false, isPre: true })],
      football: [5, 2, 2],
    },
  ])('counts $name', ({ notices, football: expected }) => {
    const { manager, numbers } = setUp();
    for (const notice of notices) expect(manager.manageMatchInPackage(notice)).toBe(false);
    expect(numbers()[0]).toEqual(expected);
  });

  it('sees a change that the store has already made in its own record', () => {
    const { manager, stored, numbers } = setUp();
    stored[1]!.isVisible = false;
    manager.manageMatchInPackage({ ...stored[1] } as Match);
    expect(numbers()[0]).toEqual([5, 1, 1]);
  });

  it('lets go of matches that ended unheard', () => {
    const { manager, numbers } = setUp();
    manager.keepOnly([match(4)]);
    expect(numbers()).toEqual([[5, 1, 1], [10, 0, 0]]); // prettier-ignore
  });

  it('takes in a sport with its first visible match', () => {
    const { manager, numbers } = setUp();
    const darts = { id: 20, name: 'Dart', label: 'darts' };
    expect(manager.manageMatchInPackage(match(8, darts, { isVisible: false }))).toBe(false);
    expect(manager.manageMatchInPackage(match(8, darts))).toBe(true);
    manager.manageMatchInPackage(match(9, darts));
    expect(numbers()[2]).toEqual([20, 2, 2]);
  });
});
