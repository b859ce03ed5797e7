import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import type { Market } from '../../shared/models/market.model';
import type { Match } from '../../shared/models/match.model';
import type { EarlyCashoutValue, PersonalMessage } from '../../shared/models/offer-updates.model';
import type { SportsGroup } from '../../shared/models/sports-group.model';
import { notBuilt } from '../not-built';

export type ChannelName = 'matches' | 'markets' | 'sportsGroups' | 'user';
export type ChannelId = number | string;

/** The app's one live connection. Channels are counted: the first asker subscribes, the last one unsubscribes. */
@Service()
export class WebsocketService {
  readonly addMatch = new Subject<{ matches: Match[]; incoming: Match }>();
  readonly updateMatch = new Subject<{ matches: Match[]; incoming: Match; index: number }>();
  readonly copyMatch = new Subject<{ matches: Match[]; match: Match }>();
  readonly addMarket = new Subject<{ incoming: Market }>();
  readonly updateMarket = new Subject<{ incoming: Market; index: number }>();
  readonly addSportsGroup = new Subject<{ incoming: SportsGroup }>();
  readonly updateSportsGroup = new Subject<{ incoming: SportsGroup; index: number }>();
  readonly myBet$ = new Subject<EarlyCashoutValue>();
  readonly personalWs$ = new Subject<PersonalMessage>();
  /** A lost socket is open again, its channels subscribed: what was followed may have changed meanwhile. */
  readonly reopened$ = new Subject<void>();

  /** Look-ups that the stores hand over when they first subscribe a channel. */
  getMatches?: (listKey: string) => Match[];
  getChannels?: (channel: string) => string[];
  getMarkets?: () => Market[];
  getSportsGroups?: () => SportsGroup[] | null;

  subscribe(channel: ChannelName, id: ChannelId = 1): void {
    notBuilt(channel, id);
  }
  unsubscribe(channel: ChannelName, id: ChannelId = 1): void {
    notBuilt(channel, id);
  }
  connect(): void {
    notBuilt();
  }
  disconnect(): void {
    notBuilt();
  }
}
