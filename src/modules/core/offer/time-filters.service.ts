import { Service, inject } from '@angular/core';
import { addHours, isAfter } from 'date-fns';
import { BehaviorSubject } from 'rxjs';
import type { Match } from '../../shared/models/match.model';
import type { SportsGroup } from '../../shared/models/sports-group.model';
import { MessageBaseService } from '../messages/message-base.service';
import { MatchesService } from './matches.service';

/** The pre-match filter "starts within the next N hours", shared by every list. */
@Service()
export class TimeFiltersService extends MessageBaseService<{ message: 'changeFilter' }> {
  private readonly matches = inject(MatchesService);

  /** 0: no filter. */
  hours = 0;
  /** The limit of the last filtering. */
  filterDate?: Date;
  showTimeFilterModal = false;
  readonly showModalSubject = new BehaviorSubject(false);

  changeFilter(hours: number): void {
    this.hours = hours;
    this.sendMessage({ message: 'changeFilter' });
  }

  filterMatches(matches: Match[]): Match[] {
    if (!this.hours) return matches;
    const limit = (this.filterDate = addHours(new Date(), this.hours));
    return matches.filter(({ date }) => !isAfter(date, limit));
  }

  /** The groups with matches in time, each with their number. A failed read rejects: the list keeps its groups. */
  async filterSportsGroups(groups: SportsGroup[]): Promise<SportsGroup[]> {
    if (!this.hours) return groups;
    const until = addHours(new Date(), this.hours).toISOString();
    const matches = await this.matches.getMatches(
      groups.map(({ id }) => id),
      false,
      undefined,
      until,
    );
    const counts = new Map<number, number>();
    for (const { group } of matches) if (group) counts.set(group.id, (counts.get(group.id) ?? 0) + 1);
    return groups.filter((group) => {
      const prematch = counts.get(group.id);
      if (prematch) group.filteredCount = { prematch };
      return prematch;
    });
  }
}
