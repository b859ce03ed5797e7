import { Service, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { Match } from '../../records/match.model';
import { WebsocketService } from '../../core/live/websocket.service';
import { markFresh, newMoment } from './freshness';
import { MatchStore } from './match-store.service';
import { MatchesReads } from './matches-reads.service';

/** Applies the live connection's updates of matches and markets to the store. */
@Service()
export class LiveFeed {
  private readonly live = inject(WebsocketService);
  private readonly store = inject(MatchStore);
  private readonly reads = inject(MatchesReads);
  private readonly arrivingMatches = new Map<number, Promise<Match>>();
  private isWired = false;

  wire(): void {
    if (this.isWired) return;
    this.isWired = true;
    const { live, store } = this;
    live.getMatch = (list, id) => store.lists.get(list)?.find(id);
    live.getChannels = (channel) => this.listsOfChannel(channel);
    live.hasMarket = (id) => !!store.markets.find(id);
    live.updateMatch.subscribe(({ list, incoming }) => this.update(list, incoming));
    live.copyMatch.subscribe(({ list, match, incoming }) => this.copy(list, match, incoming));
    live.addMatch.subscribe(({ list, incoming }) => this.add(list, incoming));
    live.updateMarket.subscribe(({ incoming }) => store.updateMarket(incoming));
    live.addMarket.subscribe(({ incoming }) => store.addMarket(incoming));
  }

  private *listsOfChannel(channel: string): Iterable<string> {
    for (const [key, list] of this.store.lists) if (list.channels.includes(channel)) yield key;
  }

  private update(listKey: string, incoming: Match): void {
    const match = this.store.lists.get(listKey)?.find(incoming.id);
    if (match) this.store.takeUpdate(match, incoming);
  }

  private copy(listKey: string, match: Match, incoming: Match): void {
    const list = this.store.lists.get(listKey);
    if (!list || list.find(match.id)) return;
    if (!list.takesLive) {
      this.takeUnlistedUpdate(incoming);
      return;
    }
    // `match` was taken from another list. If that list no longer gets live updates, `match` has old odds. `incoming`
    // has the current odds.
    this.store.apply(match, incoming);
    markFresh(match);
    list.add(match);
    this.store.announceNew(match);
  }

  private add(listKey: string, incoming: Match): void {
    const list = this.store.lists.get(listKey);
    if (!list || list.find(incoming.id)) return;
    if (!list.takesLive || !incoming.isLive || !incoming.isVisible) {
      this.takeUnlistedUpdate(incoming);
      return;
    }
    markFresh(incoming);
    this.store.unread.add(incoming);
    list.add(incoming);
    const asked = newMoment();
    this.readNewMatch(incoming.id).then(
      (match) => {
        const bare = list.find(match.id);
        if (!bare) return;
        this.store.keepLaterUpdate(match, bare, asked);
        if (match.sportsGroups?.length === 3) match.group ??= match.sportsGroups[0];
        list.replace(match);
        this.store.announceNew(match);
      },
      () => undefined,
    );
  }

  /**
   * The match page and the betslip can show a match that is in no list. This method passes the match's live updates on
   * to them.
   */
  private takeUnlistedUpdate(incoming: Match): void {
    if (!this.store.marketFollowers.some(({ matchId }) => matchId === incoming.id)) return;
    const records = this.store.recordsOf(incoming.id);
    for (const match of records) this.store.takeUpdate(match, incoming);
    if (records.size) return;
    markFresh(incoming);
    this.store.announceUpdate(incoming);
  }

  /** Loads a new match only once, even if several lists need it. */
  private readNewMatch(id: number): Promise<Match> {
    let answer = this.arrivingMatches.get(id);
    if (!answer) {
      answer = firstValueFrom(this.reads.match(id, false)).finally(() => this.arrivingMatches.delete(id));
      this.arrivingMatches.set(id, answer);
    }
    return answer;
  }
}
