import type { Observable } from 'rxjs';
import type { Match } from '../../records/match.model';
import { TOP_LIVE_MATCHES } from '../../core/live/websocket.service';
import { newMoment } from './freshness';
import { RecordList } from './record-list';

/**
 * One of the store's lists of matches. Its key names the channels that feed it, joined by ","; a list that belongs to
 * one screen alone has its own name after a "#".
 */
export class MatchList extends RecordList<Match> {
  /**
   * Channels that feed the list: those that its key names or, once the list follows the leagues of its matches, the
   * channels of these leagues.
   */
  channels: readonly string[];
  /** The request that filled the list, to be sent again after a lost connection. */
  read?: () => Observable<Match[]>;
  /** Whether the list holds a cached answer, which the server's answer hasn't replaced yet. */
  isStored = false;
  /**
   * Address that the list was read from; none for a cached copy. The list's key can't replace it, as lists of live and
   * of upcoming matches may share a key.
   */
  sourceAddress?: string;
  /**
   * Whether announced live matches are added to the list. They are added neither to a list of upcoming matches nor to
   * one that exists only because a bet is subscribed to its channel.
   */
  takesLive = false;
  /** When the list was first seen without a follower. */
  idleSince?: number;

  /** When each announced match came into the list, by the match's id. */
  private readonly arrivals = new Map<number, number>();

  constructor(key: string) {
    super();
    this.channels = key.split('#')[0]!.split(',');
  }

  /** Whether live updates bring further matches into the list. */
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
   * Matches that live updates have added since the request was sent can't be in the server's answer: they stay in the
   * list.
   */
  withArrivals(answer: Match[], asked: number): Match[] {
    const isNamed = new Set(answer.map(({ id }) => id));
    const later = this.value.filter(({ id }) => !isNamed.has(id) && (this.arrivals.get(id) ?? 0) > asked);
    return later.length ? [...answer, ...later] : answer;
  }
}
