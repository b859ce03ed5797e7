import type { Observable } from 'rxjs';
import type { Match } from '../../records/match.model';
import { TOP_LIVE_MATCHES } from '../../core/live/websocket.service';
import { newMoment } from './freshness';
import { RecordList } from './record-list';

/**
 * One of the store's lists of matches. Its key consists of the channels that feed it. If only one screen uses the list,
 * "#" and the screen's name follow.
 */
export class MatchList extends RecordList<Match> {
  /** Names of the channels whose live updates are applied to this list, such as "matches_5" for football. */
  channels: readonly string[];
  /** Repeats the request that filled the list. Used after a lost connection. */
  read?: () => Observable<Match[]>;
  /** Whether the list's matches come from the cache, because the server hasn't responded yet. */
  isStored = false;
  /**
   * The address from which the matches were loaded. Undefined if they come from the cache. It is needed because lists
   * of live and of upcoming matches can have the same key.
   */
  sourceAddress?: string;
  /**
   * Whether live updates may add new live matches to the list. False for upcoming matches, and for a list that exists
   * only because of a bet on the betslip.
   */
  takesLive = false;
  /**
   * The time at which this list was first found to have no subscribers. If it gets no new ones, it is removed some time
   * later.
   */
  idleSince?: number;

  /** The moments at which live updates added matches to this list, by match id. */
  private readonly arrivals = new Map<number, number>();

  constructor(key: string) {
    super();
    this.channels = key.split('#')[0]!.split(',');
  }

  /**
   * Whether live updates add new live matches to this list. For the list of top live matches they never do, whatever
   * `takesLive` says.
   */
  get grows(): boolean {
    return this.takesLive && !this.channels.includes(TOP_LIVE_MATCHES);
  }

  override next(matches: Match[]): void {
    const ids = new Set(matches.map(({ id }) => id));
    for (const id of this.arrivals.keys()) if (!ids.has(id)) this.arrivals.delete(id);
    super.next(matches);
  }

  override remove(ids: ReadonlySet<number>): void {
    super.remove(ids);
    for (const id of ids) this.arrivals.delete(id);
  }

  override add(match: Match): void {
    super.add(match);
    this.arrivals.set(match.id, newMoment());
  }

  /**
   * Adds the matches that live updates have brought after the request was sent. The server's response can't contain
   * them yet.
   */
  withArrivals(answer: Match[], asked: number): Match[] {
    const isNamed = new Set(answer.map(({ id }) => id));
    const later = this.value.filter(({ id }) => !isNamed.has(id) && (this.arrivals.get(id) ?? 0) > asked);
    return later.length ? [...answer, ...later] : answer;
  }
}
