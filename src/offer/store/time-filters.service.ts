import { Service, inject } from '@angular/core';
import { addHours } from 'date-fns';
import { BehaviorSubject } from 'rxjs';
import type { Match } from '../../records/match.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { MessageBaseService } from '../../core/messages/message-base.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { MatchesService } from './matches.service';

/** The time filter: hides upcoming matches that start later than the chosen number of hours from now. */
@Service()
export class TimeFiltersService extends MessageBaseService<{ message: 'changeFilter' }> {
  private readonly clock = inject(ServerClock);
  private readonly matchesService = inject(MatchesService);
  /** The chosen number of hours; 0 = no filter. */
  hours = 0;
  /** Matches that start later than this are hidden. Set whenever the filter is applied. */
  filterDate?: Date;
  showTimeFilterModal = false;
  readonly showModalSubject = new BehaviorSubject(false);

  changeFilter(hours: number): void {
    this.hours = hours;
    this.sendMessage({ message: 'changeFilter' });
  }

  filterMatches(matches: Match[]): Match[] {
    if (!this.hours) return matches;
    const limit = this.setLimit();
    return matches.filter(({ date }) => new Date(date) <= limit);
  }

  /**
   * Returns the sports groups that have matches in the chosen hours, with the number of these matches. Rejects if the
   * matches can't be loaded, because an empty list would mean that there are none.
   */
  async filterSportsGroups(groups: SportsGroup[]): Promise<SportsGroup[]> {
    if (!this.hours || !groups.length) return groups;
    const ids = groups.map(({ id }) => id);
    const matches = await this.matchesService.getMatches(ids, false, undefined, this.setLimit().toISOString());
    return groups.filter((group) => {
      const prematch = matches.filter((match) => match.group?.id === group.id).length;
      if (prematch) group.filteredCount = { prematch };
      return prematch > 0;
    });
  }

  private setLimit(): Date {
    return (this.filterDate = addHours(this.clock.now(), this.hours));
  }
}
