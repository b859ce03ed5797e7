import { Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Match } from '../../shared/models/match.model';
import type { MatchesListOptions } from '../../shared/models/matches-list-options.model';
import { notBuilt } from '../not-built';

export const FOOTBALL_ID = 5;
export const TENNIS_ID = 10;
export const VOLLEYBALL_ID = 71;

/** Turns a list screen's options into one stream of match lists; all is undone when the screen leaves. */
@Service()
export class MatchesListService {
  /** True on sources that filter by the sports sidebar. */
  isFilterBySet = false;

  getDefaultDataMatches(options: MatchesListOptions): Observable<Match[]> {
    return notBuilt(options);
  }
  getSource(options: MatchesListOptions): Observable<Match[]> {
    return notBuilt(options);
  }
  initMatchesStats(matches: Match[]): void {
    notBuilt(matches);
  }
  initWsMatchStats(target: Match, incoming: Match): void {
    notBuilt(target, incoming);
  }
}
