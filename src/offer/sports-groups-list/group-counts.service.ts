import { Service, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { SportsGroupsService } from '../store/sports-groups.service';
import { TimeFiltersService } from '../store/time-filters.service';
import type { SportsGroup } from '../../records/sports-group.model';

/** The group whose children are the sports. */
export const ROOT_GROUP_ID = 1;

/** Which matches a list of sports groups counts: those in play or those to come. */
export type GroupsListType = 'live' | 'prematch';

const CHANGE_MARKS = { live: 'liveChange', prematch: 'prematchChange' } as const;

/**
 * The numbers of matches that lists of sports groups show. The groups change in place, which views notice only if they
 * read the numbers here.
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

  /** Ends the blinking of a sports group's changed number, in every list that shows the group. */
  markAsSeen(group: SportsGroup, type: GroupsListType): void {
    delete group[CHANGE_MARKS[type]];
    this.seen.update((count) => count + 1);
  }
}
