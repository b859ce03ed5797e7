import { Service, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { Match } from '../../records/match.model';
import { WebsocketService } from '../../core/live/websocket.service';
import { markFresh, newMoment } from './freshness';
import { HeldMatches } from './held-matches.service';
import { MatchesReads } from './matches-reads.service';

/** Takes the live connection's news of matches and markets into the records that the app holds. */
@Service()
export class LiveNews {
  private readonly live = inject(WebsocketService);
  private readonly held = inject(HeldMatches);
  private readonly reads = inject(MatchesReads);
  private readonly arrivingMatches = new Map<number, Promise<Match>>();
  private isWired = false;

  wire(): void {
    if (this.isWired) return;
    this.isWired = true;
    const { live, held } = this;
    live.getMatch = (list, id) => held.lists.get(list)?.find(id);
    live.getChannels = (channel) => this.listsOfChannel(channel);
    live.hasMarket = (id) => !!held.markets.find(id);
    live.updateMatch.subscribe(({ list, incoming }) => this.update(list, incoming));
    live.copyMatch.subscribe(({ list, match, incoming }) => this.copy(list, match, incoming));
    live.addMatch.subscribe(({ list, incoming }) => this.add(list, incoming));
    live.updateMarket.subscribe(({ incoming }) => held.updateMarket(incoming));
    live.addMarket.subscribe(({ incoming }) => held.addMarket(incoming));
  }

  private *listsOfChannel(channel: string): Iterable<string> {
    for (const [key, list] of this.held.lists) if (list.channels.includes(channel)) yield key;
  }

  private update(listKey: string, incoming: Match): void {
    const match = this.held.lists.get(listKey)?.find(incoming.id);
    if (match) this.held.takeNews(match, incoming);
  }

  private copy(listKey: string, match: Match, incoming: Match): void {
    const list = this.held.lists.get(listKey);
    if (!list || list.find(match.id)) return;
    if (!list.takesLive) {
      this.takeUnlistedNews(incoming);
      return;
    }
    // The match's record comes from another list. Perhaps nobody follows that list any more, so the news are taken over
    // here.
    this.held.apply(match, incoming);
    markFresh(match);
    list.add(match);
    this.held.announceNew(match);
  }

  private add(listKey: string, incoming: Match): void {
    const list = this.held.lists.get(listKey);
    if (!list || list.find(incoming.id)) return;
    if (!list.takesLive || !incoming.isLive || !incoming.isVisible) {
      this.takeUnlistedNews(incoming);
      return;
    }
    markFresh(incoming);
    this.held.unread.add(incoming);
    list.add(incoming);
    const asked = newMoment();
    this.readNewMatch(incoming.id).then(
      (match) => {
        const bare = list.find(match.id);
        if (!bare) return;
        this.held.keepNews(match, bare, asked);
        if (match.sportsGroups?.length === 3) match.group ??= match.sportsGroups[0];
        list.replace(match);
        this.held.announceNew(match);
      },
      () => undefined,
    );
  }

  /**
   * Takes news of a match that a list doesn't take in: the match's page may be open, or a bet on it may be on the
   * betslip.
   */
  private takeUnlistedNews(incoming: Match): void {
    if (!this.held.marketFollowers.some(({ matchId }) => matchId === incoming.id)) return;
    const holders = this.held.holdersOf(incoming.id);
    for (const match of holders) this.held.takeNews(match, incoming);
    if (holders.size) return;
    markFresh(incoming);
    this.held.announceUpdate(incoming);
  }

  /** One read serves all lists that a new match comes into. */
  private readNewMatch(id: number): Promise<Match> {
    let answer = this.arrivingMatches.get(id);
    if (!answer) {
      answer = firstValueFrom(this.reads.match(id, false)).finally(() => this.arrivingMatches.delete(id));
      this.arrivingMatches.set(id, answer);
    }
    return answer;
  }
}
