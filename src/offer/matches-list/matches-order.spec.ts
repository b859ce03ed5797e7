/*
 * Checks the order of matches and which lists show them. Bare objects cast to `Match` carry just
 * the fields that the two functions read.
 */
import type { Match } from '../../records/match.model';
import { orderMatches, showsMatch } from './matches-order';

const match = (id: number, hour: number, rank: number, groupId = 5) =>
  ({ id, rank, date: `2026-03-14T${hour}:00:00Z`, group: { id: groupId } }) as Match;

// In the first row, matches 1 and 3 both start at 18:00. The sort is stable, so they keep their
// input order, although 3 has the higher rank.
it.each([
  { by: 'start', matches: [match(1, 18, 1), match(2, 17, 2), match(3, 18, 3)], byRank: false, order: [2, 1, 3] },
  { by: 'rank on request', matches: [match(1, 18, 1), match(2, 17, 2)], byRank: true, order: [2, 1] },
  { by: 'rank in the top group', matches: [match(1, 17, 1, -1), match(2, 18, 2)], byRank: false, order: [2, 1] },
  { by: 'start of none', matches: [], byRank: false, order: [] },
])('orders matches by $by', ({ matches, byRank, order }) => {
  expect(orderMatches(matches, byRank).map(({ id }) => id)).toEqual(order);
});

it.each([
  { fields: { isLive: false }, live: false, coming: true },
  { fields: { isLive: true, isPre: false }, live: true, coming: false },
  { fields: { isLive: true, isPre: true }, live: true, coming: true },
  { fields: { isLive: true, participants: undefined }, live: false, coming: false },
])('shows $fields in a live list: $live, in a list of upcoming matches: $coming', ({ fields, live, coming }) => {
  // `fields` is spread last, so its explicit `participants: undefined` replaces the default
  // participants.
  const record = { isPre: undefined, participants: { home: 'A' }, ...fields } as unknown as Match;
  expect([showsMatch(record, true), showsMatch(record, false)]).toEqual([live, coming]);
});
