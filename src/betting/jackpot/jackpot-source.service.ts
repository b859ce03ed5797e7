import { Service } from '@angular/core';
import { type Observable, defer, of } from 'rxjs';
import { builtInJackpots, builtInPlacedBet } from './built-in-jackpots';
import { Jackpot, type JackpotPlacedBet } from './jackpot.model';

interface JackpotBet {
  jackpotId?: number;
  /** Ids of the picked results, match by match. */
  selectionIds: readonly number[];
  totalStake: number;
}

/**
 * Provides the jackpots and places jackpot bets. There is no server for this game yet, so the jackpots are built in,
 * and bets aren't sent anywhere.
 */
@Service()
export class JackpotSource {
  list(): Promise<Jackpot[]> {
    return Promise.resolve(structuredClone(builtInJackpots).map((record) => new Jackpot(record)));
  }

  /** Returns the first jackpot for every id. That is enough for a demo. */
  read(_id: string | number): Promise<Jackpot> {
    return Promise.resolve(new Jackpot(structuredClone(builtInJackpots[0])));
  }

  place(_bet: JackpotBet): Observable<JackpotPlacedBet> {
    return defer(() => of(structuredClone(builtInPlacedBet)));
  }
}
