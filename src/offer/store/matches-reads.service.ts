import { HttpParams } from '@angular/common/http';
import { Service } from '@angular/core';
import { type Observable, Subject, defer, map, tap } from 'rxjs';
import type { Match } from '../../records/match.model';
import type { ChannelId } from '../../core/live/websocket.service';
import { expectList, expectMatch, readMatches, withMarkets } from '../../core/sportsbook/answers';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { firstAnswerOr } from './first-request';
import { markFresh, newMoment } from './freshness';

export interface ListRequest {
  url: string;
  params: HttpParams;
  live: boolean;
}

/**
 * Requests matches from the server. They count as updated at the time of the request, so that live updates that arrive
 * before the response are treated as newer.
 */
@Service()
export class MatchesReads extends BaseApiService {
  /**
   * Emits every list of matches that was loaded. Other services look for new sports groups and market columns in these
   * matches.
   */
  readonly answers = new Subject<readonly Match[]>();

  constructor() {
    super();
    this.url += `${this.offerUrl}matches/`;
  }

  /** Request for the matches of these sports groups. Without ids, for all matches. */
  ofGroups(groupIds: ChannelId[] = [], live: boolean, dateFrom?: string, dateTo?: string): ListRequest {
    let params = new HttpParams().set('is_live', live);
    if (groupIds.length) params = params.set('sports_groups_ids', groupIds.join(','));
    if (dateFrom) params = params.set('date_from', dateFrom);
    if (dateTo) params = params.set('date_to', dateTo);
    return { url: this.url, params, live };
  }

  top(limit: number, live: boolean): ListRequest {
    const params = new HttpParams({ fromObject: { limit: `${limit || 0}` } });
    return { url: `${this.url}top/${live ? 'live' : 'pre'}/`, params, live };
  }

  list({ url, params }: ListRequest): Observable<Match[]> {
    return defer(() => {
      const asked = newMoment();
      const read = this.http.get(url, { headers: this.headers, params });
      return firstAnswerOr(`${url}?${params.toString()}`, read).pipe(
        expectList<Match>(),
        map((answer) => readMatches(answer)),
        tap((matches) => matches.forEach((match) => markFresh(match, asked))),
        tap((matches) => this.answers.next(matches)),
      );
    });
  }

  /** Loads one match. With `full`, the response contains all its markets. */
  match(id: ChannelId, full: boolean): Observable<Match> {
    return defer(() => {
      const asked = newMoment();
      return this.http.get(`${this.url}${full ? 'full/' : ''}${id}`, { headers: this.headers }).pipe(
        expectMatch(),
        tap((match) => match.id && markFresh(withMarkets(match), asked)),
      );
    });
  }
}
