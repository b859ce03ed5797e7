import { Service, inject } from '@angular/core';
import { Observable, type Subscriber, Subscription, debounceTime, map } from 'rxjs';
import { MatchesListService } from '../store/matches-list.service';
import type { Match } from '../../records/match.model';
import type { MatchesListOptions } from '../store/matches-list-options.model';
import { type SidemenuSelection, SidebarSportsService } from '../sidebar-sports/sidebar-sports.service';

/**
 * How a list reacts to the player's selection of leagues and live matches. "matches" hides the list's matches that
 * aren't selected, "leagues" loads the selected leagues from the server.
 */
export type SidebarFilter = 'matches' | 'leagues';
interface FilteredOptions extends MatchesListOptions {
  filterBy: readonly SidebarFilter[];
}

/** Milliseconds to wait after a change of the selection, because people tick several boxes in a row. */
const SETTLE_TIME = 100;

/** Data source for lists that show only the leagues or live matches that the player has selected. */
@Service()
export class MatchesFilteredBySidebarSportsService extends MatchesListService {
  private readonly sidebar = inject(SidebarSportsService);
  filterBy: readonly SidebarFilter[] = [];

  override getSource(listOptions: MatchesListOptions): Observable<Match[]> {
    const options: FilteredOptions = { ...listOptions, filterBy: this.filterBy };
    return new Observable((subscriber) => {
      let selection: SidemenuSelection | undefined;
      let matches: Match[] = [];
      let inner = new Subscription();
      const readFrom = (source: MatchesListOptions) => {
        inner.unsubscribe();
        inner = super.getSource(source).subscribe((answer) => {
          matches = answer;
          this.emitMatches(subscriber, selection, matches, options.filterBy);
        });
      };
      const follow = (next: SidemenuSelection) => {
        selection = next;
        if (this.isLeaguesFilter(options)) {
          subscriber.next([...matches]);
          readFrom({ ...options, sportsGroupsId: next.leagues });
        } else this.emitMatches(subscriber, selection, matches, options.filterBy);
      };
      // With the "leagues" filter, `follow` below loads the matches of the selected leagues, so no request is needed
      // here.
      if (!this.isLeaguesFilter(options)) readFrom(options);
      follow(this.sidebar.sidemenu);
      const changes = this.sidebar.sidemenuChanged.pipe(debounceTime(SETTLE_TIME)).subscribe(follow);
      return () => {
        inner.unsubscribe();
        changes.unsubscribe();
      };
    });
  }

  override getDefaultDataMatches(options: MatchesListOptions | FilteredOptions): Observable<Match[]> {
    // With `filterBy`, the matches aren't filtered here, because `getSource` does it.
    if ('filterBy' in options) return super.getDefaultDataMatches(options);
    const selection = this.sidebar.sidemenu;
    const wanted = this.filterBy.includes('leagues') ? { ...options, sportsGroupsId: selection.leagues } : options;
    return super.getDefaultDataMatches(wanted).pipe(map((matches) => narrow(matches, selection, this.filterBy)));
  }

  override takesIn(match: Match): boolean {
    return narrow([match], this.sidebar.sidemenu, this.filterBy).length > 0;
  }

  emitMatches(
    subscriber: Subscriber<Match[]>,
    selection: SidemenuSelection | undefined,
    matches: Match[],
    filterBy: readonly SidebarFilter[],
  ): void {
    subscriber.next(narrow(matches, selection, filterBy));
  }

  isLeaguesFilter({ filterBy }: FilteredOptions): boolean {
    return filterBy.includes('leagues');
  }
}

function narrow(
  matches: Match[],
  selection: SidemenuSelection | undefined,
  filterBy: readonly SidebarFilter[],
): Match[] {
  let shown = matches;
  if (selection?.matches.length && filterBy.includes('matches'))
    shown = shown.filter(({ id }) => selection.matches.includes(id));
  if (selection?.leagues.length && filterBy.includes('leagues'))
    shown = shown.filter(({ sportsGroups }) => sportsGroups?.some(({ id }) => selection.leagues.includes(id)));
  return shown;
}
