import type { Crumb } from '../../core/router-state/router-state';
import type { SportsGroup } from '../../records/sports-group.model';

/**
 * An entry of the breadcrumb. If the entry leads to a sports group, `unsanitizedLabel` is the group's name, which is
 * shown instead of `label`.
 */
export interface BreadcrumbItem extends Crumb {
  unsanitizedLabel?: string | null;
}

const SECTIONS_WITH_GROUPS = ['pre-matches', 'live', 'results-center', 'virtual'];

/** Adds the names of the sports groups to the breadcrumb's entries, and decides which entries can be opened. */
export class BreadcrumbManager {
  flattenedSportsGroups: readonly SportsGroup[] = [];

  setFlattenedSportsGroup(groups: readonly SportsGroup[]): void {
    this.flattenedSportsGroups = groups;
  }

  extractSportsGroupsIds(crumb?: Crumb): number[] {
    return (crumb?.routerParams ?? []).filter((param) => /^\d+$/.test(param)).map(Number);
  }

  unSanitizeSportsGroupsLabels(
    groups: readonly SportsGroup[],
    virtualSports: readonly SportsGroup[],
    crumbs: readonly BreadcrumbItem[],
    subPage?: string,
  ): BreadcrumbItem[] {
    const named = subPage === 'virtual' ? virtualSports : groups;
    return crumbs.map((crumb) => {
      const id = this.lastId(crumb);
      if (!id || !SECTIONS_WITH_GROUPS.includes(subPage ?? '')) return crumb;
      return { ...crumb, unsanitizedLabel: named.find((group) => group.id === id)?.name ?? null };
    });
  }

  /**
   * Gives crumbs the labels of their sports groups. If the address contains the ids 5, 12 and 34, the last three crumbs
   * get the labels of these groups, in the same order.
   */
  overrideLabelsFromSportsGroups(crumbs: readonly BreadcrumbItem[], groups: readonly SportsGroup[]): BreadcrumbItem[] {
    const ids = this.extractSportsGroupsIds(crumbs.at(-1));
    const first = crumbs.length - ids.length;
    return crumbs.map((crumb, at) => {
      const group = at >= first && groups.find(({ id }) => id === ids[at - first]);
      return group ? { ...crumb, label: group.label } : crumb;
    });
  }

  getSportsGroupFromBreadcrumb(crumb: Crumb): SportsGroup | undefined {
    const id = this.lastId(crumb);
    return this.flattenedSportsGroups.find((group) => group.id === id);
  }

  /**
   * Whether this crumb can be opened. Lists with a single entry can't, because they would immediately open that entry
   * again.
   */
  checkIfCanNavigateToSportsGroup(subPage: string | undefined, crumb: Crumb): boolean {
    if (subPage !== 'pre-matches' || !crumb.routerParams.length) return true;
    const group = this.getSportsGroupFromBreadcrumb(crumb);
    return (group?.childrenCount ?? 0) > 1 || (group?.count?.prematch ?? 0) > 1;
  }

  /** The crumb that the back button opens. Crumbs that can't be opened are skipped. */
  getLastNotEmptyBreadcrumbToSportsGroup<Item extends Crumb>(crumbs: readonly Item[]): Item | undefined {
    const page = crumbs.at(-1);
    const above = page && this.getSportsGroupFromBreadcrumb(page) ? crumbs.slice(0, -1) : crumbs;
    return above.findLast((crumb) => this.checkIfCanNavigateToSportsGroup('pre-matches', crumb));
  }

  private lastId(crumb: Crumb): number | undefined {
    return this.extractSportsGroupsIds(crumb).at(-1);
  }
}
