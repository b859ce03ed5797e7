import { TestBed } from '@angular/core/testing';
import type { Match } from '../../records/match.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { MatchesService } from '../../offer/store/matches.service';
import { match } from '../../offer/store/offer.fixture';
import { TimeFiltersService } from '../../offer/store/time-filters.service';
import { PaginationService } from './pagination.service';
import { TablesorterService } from './tablesorter.service';

describe('PaginationService', () => {
  const bar = (pages: PaginationService) => {
    const labels = (buttons: unknown[], offset: number) => buttons.map((_, at) => at + offset + 1);
    return [...labels(pages.pagesLeft, pages.leftOffset), '…', ...labels(pages.pagesRight, pages.rightOffset)].join(
      ' ',
    );
  };

  it.each([
    [0, '1 2 3 4 5 … 10'],
    [4, '2 3 4 5 6 … 10'],
    [6, '1 … 4 5 6 7 8'],
    [9, '1 … 6 7 8 9 10'],
  ])('with index %i of 10 pages chosen, shows the buttons %s', (index, expected) => {
    const pages = new PaginationService();
    pages.setPages(9.2);
    pages.setPage(index);
    expect(bar(pages)).toBe(expected);
  });

  it('emits only pages that exist, even if the page is already shown', () => {
    const pages = new PaginationService();
    const heard = vi.fn();
    pages.getMessage().subscribe(heard);
    pages.setPages(3);
    [-1, 2, 2, 3].forEach((index) => pages.setPage(index));
    expect(heard.mock.calls).toEqual([['2'], ['2']]);
    expect([pages.pages.length, pages.pagesLeft.length]).toEqual([3, 0]);
  });
});

it('TablesorterService sorts by a property path, and treats records without that property as equal', () => {
  const sorter = new TablesorterService();
  const heard = vi.fn();
  sorter.getMessage().subscribe(heard);
  const list = [{ a: { b: 2 } }, { a: { b: 3 } }, { a: { b: 1 } }];
  sorter.sortBy(list, 'a.b', true);
  expect(list.map(({ a }) => a.b)).toEqual([3, 2, 1]);
  sorter.sortBy(undefined, 'a.b');
  expect(heard.mock.calls).toEqual([[{ sortedObject: list, property: 'a.b' }], [{ property: 'a.b' }]]);
  const regions = ['Zambia', 'Świat', 'Łotwa', 'Malta', 'Serbia'].map((name) => ({ name }));
  sorter.sortBy(regions, 'name');
  expect(regions.map(({ name }) => name)).toEqual(['Łotwa', 'Malta', 'Serbia', 'Świat', 'Zambia']);
  expect(sorter.dynamicSort('a.b')({}, { a: { b: 1 } })).toBe(0);
});

describe('TimeFiltersService', () => {
  const getMatches = vi.fn();
  let filter: TimeFiltersService;

  beforeEach(() => {
    vi.useFakeTimers({ now: new Date('2027-03-15T12:00:00Z') });
    TestBed.configureTestingModule({ providers: [{ provide: MatchesService, useValue: { getMatches } }] });
    filter = TestBed.inject(TimeFiltersService);
    filter.changeFilter(3);
  });
  afterEach(() => vi.useRealTimers());

  it('keeps only matches that start within the chosen hours, to the minute', () => {
    const matches = ['14:00', '15:00', '15:01'].map((time, id) => match(id, { date: `2027-03-15T${time}:00Z` }));
    expect(filter.filterMatches(matches)).toHaveLength(2);
    filter.changeFilter(0);
    expect(filter.filterMatches(matches)).toBe(matches);
  });

  it("counts the matches of each group, and doesn't mistake a failed request for an empty offer", async () => {
    const groups = [{ id: 5 }, { id: 6 }, { id: 7 }] as SportsGroup[];
    const found = [5, 7, 7].map((id, at): Match => match(at, { group: { id, name: '', label: '' } }));
    getMatches.mockResolvedValueOnce(found);
    expect(await filter.filterSportsGroups(groups)).toEqual([
      { id: 5, filteredCount: { prematch: 1 } },
      { id: 7, filteredCount: { prematch: 2 } },
    ]);
    expect(getMatches).toHaveBeenCalledWith([5, 6, 7], false, undefined, '2027-03-15T15:00:00.000Z');
    getMatches.mockRejectedValueOnce('lost');
    await expect(filter.filterSportsGroups(groups)).rejects.toBe('lost');
  });
});
