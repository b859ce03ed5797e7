import { market, match, selection } from '../../../offer/store/offer.fixture';
import { duplicatedMatches } from './pages';
import { getTvMarkets } from './tv-markets';

it.each([
  [4, 3, '1 2 3 4 1 2 1 2 3'],
  [5, 3, '1 2 3 4 5 1 1 2 3'],
  [6, 3, '1 2 3 4 5 6 1 2 3'],
  [5, 4, '1 2 3 4 5 1 2 3 1 2 3 4'],
])('%i matches, %i per page: all pages are full, and the first one is repeated', (count, perPage, expected) => {
  const rows = duplicatedMatches(
    Array.from({ length: count }, (_, index) => match(index + 1)),
    perPage,
  );
  expect(rows.map(({ match: { id } }) => id).join(' ')).toBe(expected);
  expect(new Set(rows.map(({ key }) => key)).size).toBe(rows.length);
});

it("a row's markets are found by their number of outcomes, and a missing one leaves its place empty", () => {
  const ways = (id: number, count: number, line?: number) =>
    market(
      id,
      Array.from({ length: count }, (_, index) => selection(10 * id + index)),
      { line },
    );
  const ids = (...markets: ReturnType<typeof ways>[]) => getTvMarkets(markets).map((one) => one?.id);
  expect(ids(ways(1, 2, 2.5), ways(2, 2, 0), ways(3, 3), ways(4, 3))).toEqual([3, 2, 1]);
  expect(ids(ways(1, 2, 2.5))).toEqual([undefined, undefined, 1]);
});
