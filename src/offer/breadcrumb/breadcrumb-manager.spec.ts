/*
 * Checks which crumbs can be opened, where the back button leads and which names and labels the
 * crumbs get. The tests share one manager, filled once with five groups, and build their
 * breadcrumbs from bare ids. No test changes the groups, so the order of the tests doesn't matter.
 */
import type { SportsGroup } from '../../records/sports-group.model';
import { BreadcrumbManager } from './breadcrumb-manager';

const group = (id: number, childrenCount: number, prematch: number) =>
  ({ id, name: `Name ${id}`, label: `label-${id}`, childrenCount, count: { live: 0, prematch } }) as SportsGroup;
/**
 * The numbers after each id are its children and its pre-match count. One of them must exceed 1
 * for a crumb to open in the pre-match section, so 5, 13 and 35 open there, but 12 and 34 don't.
 */
const groups = [group(5, 2, 3), group(12, 1, 1), group(34, 0, 1), group(13, 1, 2), group(35, 0, 2)];

/** The breadcrumb of a page whose address contains these ids: one entry for the section and one for each id. */
const crumbsOf = (...ids: number[]) => [
  { label: 'Zakłady Sportowe', routerPath: '/pl/s/', routerParams: [] as string[] },
  ...ids.map((id, at) => {
    const shown = ids.slice(0, at + 1);
    return {
      label: `w${id}`,
      routerPath: '/pl/s/',
      routerParams: [...shown.map(String), ...shown.map((one) => `w${one}`)],
    };
  }),
];

describe('BreadcrumbManager', () => {
  const manager = new BreadcrumbManager();
  manager.setFlattenedSportsGroup(groups);

  it.each([
    { page: 'a match of a league with several', ids: [5, 13, 35, 900], up: 'w35' },
    { page: 'a match whose league and region hold nothing else', ids: [5, 12, 34, 900], up: 'w5' },
    { page: 'a league', ids: [5, 13, 35], up: 'w13' },
    { page: 'a sport', ids: [5], up: 'Zakłady Sportowe' },
  ])('goes up from $page to the next level that offers a choice', ({ ids, up }) => {
    // With 5, 12, 34 and 900, no group has the id 900, so all crumbs are searched from the end:
    // w900, w34 and w12 fail, and w5 is found. With 5, 13 and 35, the last crumb is a group and is
    // dropped first, which leaves w13.
    expect(manager.getLastNotEmptyBreadcrumbToSportsGroup(crumbsOf(...ids))?.label).toBe(up);
  });

  it('links the crumb of a group with a single entry in every section but the pre-match one', () => {
    const region = crumbsOf(5, 12)[2]!;
    expect(manager.checkIfCanNavigateToSportsGroup('pre-matches', region)).toBe(false);
    expect(manager.checkIfCanNavigateToSportsGroup('results-center', region)).toBe(true);
  });

  it.each([
    ['pre-matches', [undefined, 'Name 5', null]],
    ['virtual', [undefined, 'Wirtualny', null]],
    ['settings', [undefined, undefined, undefined]],
  ])('sets the names of the sports groups in section "%s"', (subPage, names) => {
    const virtual = [{ ...group(5, 0, 0), name: 'Wirtualny' }];
    // The section's crumb has no id and comes back unchanged, without the field. The id 999
    // matches no group, so its crumb gets null.
    const named = manager.unSanitizeSportsGroupsLabels(groups, virtual, crumbsOf(5, 999), subPage);
    expect(named.map(({ unsanitizedLabel }) => unsanitizedLabel)).toEqual(names);
  });

  it('labels the last crumbs, one for each id, with the labels of their sports groups', () => {
    const labels = manager.overrideLabelsFromSportsGroups(crumbsOf(5, 999, 34), groups).map(({ label }) => label);
    expect(labels).toEqual(['Zakłady Sportowe', 'label-5', 'w999', 'label-34']);
  });
});
