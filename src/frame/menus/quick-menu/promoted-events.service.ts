import { Service, inject } from '@angular/core';
import { type Observable, ReplaySubject, forkJoin, map, of, take } from 'rxjs';
import { ServerClock } from '../../../core/requests/server-clock.service';
import { CmsService } from '../../../core/content/cms.service';
import type { PromotedLeague as PromotedItem } from '../../../core/content/documents';
import { MatchesService } from '../../../offer/store/matches.service';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';
import type { Match } from '../../../records/match.model';
import type { SportsGroup } from '../../../records/sports-group.model';

const PromotedEventKey = { league: 'leagueId', event: 'eventId' } as const;
type PromotedEventIds = Partial<Record<string, number[]>>;

export interface PromotedLeague {
  region: SportsGroup;
  league: SportsGroup;
}

/** A league that the player has selected or deselected elsewhere on the page. */
interface CheckedLeagueEvent {
  regionId: number;
  leagueId: number;
  checked: boolean;
}

/** Loads the leagues and matches that the operator promotes. */
@Service()
export class PromotedEventsService {
  private readonly clock = inject(ServerClock);
  private readonly cmsService = inject(CmsService);
  private readonly groups = inject(SportsGroupsService);
  private readonly matches = inject(MatchesService);
  private readonly checkedLeague = new ReplaySubject<CheckedLeagueEvent>(100);

  getEvents(): Observable<PromotedEventIds> {
    return this.cmsService.getPromotedLeagues().pipe(map((items) => this.transformEventsInput(items)));
  }

  /**
   * Returns the leagues with these ids, in the operator's order. Leagues are left out if their sport has no upcoming
   * matches.
   */
  getLeagues(ids: PromotedEventIds): Observable<PromotedLeague[]> {
    return this.getSportsGroup().pipe(
      map((sports) => {
        const regions = sports.flatMap(({ children }) => children ?? []);
        const offered = new Map(
          regions.flatMap((region) => (region.children ?? []).map((league) => [league.id, { region, league }])),
        );
        return (ids[PromotedEventKey.league] ?? []).flatMap((id) => offered.get(id) ?? []);
      }),
    );
  }

  /** Loads the matches with these ids and returns those that are live or upcoming. */
  getMatches(ids: PromotedEventIds): Observable<Match[]> {
    const asked = ids[PromotedEventKey.event] ?? [];
    if (!asked.length) return of([]);
    return forkJoin(asked.map((id) => this.matches.getMatch(id))).pipe(
      map((matches) => matches.filter(({ id, isLive, date }) => id && (isLive || Date.parse(date) > this.clock.now()))),
    );
  }

  getSportsGroup(): Observable<SportsGroup[]> {
    return this.groups.getTreeData().pipe(
      take(1),
      map((sports) => sports.filter(({ count }) => count.prematch)),
    );
  }

  setCheckedLeague(regionId: number, leagueId: number, checked: boolean): void {
    this.checkedLeague.next({ regionId, leagueId, checked });
  }
  getCheckedLeague(): Observable<CheckedLeagueEvent> {
    return this.checkedLeague.asObservable();
  }

  /** Collects the ids of the promoted leagues and those of the promoted matches. A single item may contain both. */
  private transformEventsInput(items: readonly PromotedItem[]): PromotedEventIds {
    const ids: PromotedEventIds = {};
    for (const item of items) for (const [key, id] of Object.entries(item)) (ids[key] ??= []).push(id as number);
    return ids;
  }
}
