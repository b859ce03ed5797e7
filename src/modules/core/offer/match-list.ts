import type { Observable } from 'rxjs';
import type { Match } from '../../shared/models/match.model';
import { RecordList } from './record-list';

/** One list of the store. Its key names the channels that feed it, joined by ",". */
export class MatchList extends RecordList<Match> {
  readonly channels: readonly string[];
  /** The request that filled the list, to be sent again after a lost connection. */
  read?: () => Observable<Match[]>;
  /** It holds an answer of the server, not merely a cached copy. */
  isAnswered = false;
  /** When it was first seen without a follower. */
  idleSince?: number;

  constructor(key: string) {
    super();
    this.channels = key.split(',');
  }
}
