import { Service } from '@angular/core';
import { type Observable, defer, of } from 'rxjs';
import { builtInJackpots, builtInPlacedBet } from './built-in-jackpots';
import { Jackpot, type JackpotPlacedBet } from './jackpot.model';

interface JackpotBet {
  jackpotId?: number;
  /** The picks' ids, market by market. */
  selectionIds: readonly number[];
  totalStake: number;
}

/**
 * Where jackpots come from and bets are sent to. No server offers the game yet, so the records are built in and bets
 * aren't sent anywhere. The client of a future server will replace this class.
 */
@Service()
export class JackpotSource {
  list(): Promise<Jackpot[]> {
    return Promise.resolve(structuredClone(builtInJackpots).map((record) => new Jackpot(record)));
  }

  /** Returns the first jackpot, whatever the id. The only other one with markets to bet on has the same id. */
  read(_id: string | number): Promise<Jackpot> {
    return Promise.resolve(new Jackpot(structuredClone(builtInJackpots[0])));
  }

  place(_bet: JackpotBet): Observable<JackpotPlacedBet> {
    return defer(() => of(structuredClone(builtInPlacedBet)));
  }
}
