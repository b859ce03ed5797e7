import type { Observable } from 'rxjs';
import type { Match } from '../../shared/models/match.model';
import { RecordList } from './record-list';

/** One list of the store. Its key names the channels that feed it, joined by ",". */
export class MatchList extends RecordList<Match> {
  readonly channels: readonly string[];
  /** The request that filled the list, to be sent again after a lost connection. */
  read?: () => Observable<Match[]>;
  /** Address of the answer that the list holds; none for a cached copy. Live and coming matches may share a key. */
  answerOf?: string;
  /** When it was first seen without a follower. */
  idleSince?: number;

  constructor(key: string) {
    super();
    this.channels = key.split(',');
  }
}
