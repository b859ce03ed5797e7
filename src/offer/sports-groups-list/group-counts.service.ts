import { Service, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { SportsGroupsService } from '../store/sports-groups.service';
import { TimeFiltersService } from '../store/time-filters.service';
import type { SportsGroup } from '../../records/sports-group.model';

/** Id of the root of all sports groups. Its children are the sports. */
export const ROOT_GROUP_ID = 1;

export type GroupsListType = 'live' | 'prematch';

const CHANGE_MARKS = { live: 'liveChange', prematch: 'prematchChange' } as const;

/**
 * The numbers of matches in lists of sports groups. Live updates mutate the groups, so views notice a changed number
 * only if they read it here.
 */
@Service()
export class GroupCountsService {
  private readonly timeFilters = inject(TimeFiltersService);
  private readonly changes = toSignal(merge(inject(SportsGroupsService).sportsGroups, this.timeFilters.getMessage()));
  private readonly seen = signal(0);

  matchesCount(group: SportsGroup, type: GroupsListType): number {
    this.changes();
    const isFiltered = type === 'prematch' && this.timeFilters.hours > 0;
    return (isFiltered ? group.filteredCount?.prematch : undefined) ?? group.count?.[type] ?? 0;
  }

  hasJustChanged(group: SportsGroup, type: GroupsListType): boolean {
    this.changes();
    this.seen();
    return !!group[CHANGE_MARKS[type]];
  }

  /** Stops a group's changed number from blinking, in all lists. */
  markAsSeen(group: SportsGroup, type: GroupsListType): void {
    delete group[CHANGE_MARKS[type]];
    this.seen.update((count) => count + 1);
  }
}
