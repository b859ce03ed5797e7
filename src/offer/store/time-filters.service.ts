import { Service, inject } from '@angular/core';
import { addHours } from 'date-fns';
import { BehaviorSubject } from 'rxjs';
import type { Match } from '../../records/match.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { MessageBaseService } from '../../core/messages/message-base.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { MatchesService } from './matches.service';

/** Narrows pre-match lists to what starts in the next hours. */
@Service()
export class TimeFiltersService extends MessageBaseService<{ message: 'changeFilter' }> {
  private readonly clock = inject(ServerClock);
  private readonly matchesService = inject(MatchesService);
  /** The chosen number of hours; 0 = no filter. */
  hours = 0;
  /** The latest start of a match that the time filter let pass when it was last applied. */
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
   * The sports groups with matches that start within the chosen hours, each with their number. Rejects when the matches
   * can't be read, as that doesn't mean that there are none.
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
