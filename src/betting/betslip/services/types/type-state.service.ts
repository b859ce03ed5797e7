import { Service, computed, inject, signal } from '@angular/core';
import { Type } from '../../../../records/betslip.enums';
import { BetsService } from '../bets/bets.service';
import { MOST_BETS } from '../bets/stored-bets';

export interface TypeState {
  readonly id: Type;
  /** Sent to the sportsbook in lower case. */
  readonly name: 'Single' | 'Combi' | 'System';
  readonly active: boolean;
  /** Whether the bet type is unavailable for the current bets. */
  readonly disabled: boolean;
  readonly minNumberOfBets: number;
  readonly maxNumberOfBets: number;
}

const TYPES = [
  { id: Type.Single, name: 'Single', minNumberOfBets: 0, maxNumberOfBets: MOST_BETS },
  { id: Type.Combi, name: 'Combi', minNumberOfBets: 2, maxNumberOfBets: MOST_BETS },
  { id: Type.System, name: 'System', minNumberOfBets: 2, maxNumberOfBets: 8 },
] as const;

/** State of the three bet types. Only `TypeService` may change `activeType`. */
@Service()
export class TypeStateService {
  private readonly bets = inject(BetsService);
  readonly activeType = signal<Type>(Type.Single);

  /**
   * The bet types, in the order of their ids. A type can be both active and disabled, for example if a live bet is
   * added to a system.
   */
  readonly typeStates = computed<readonly TypeState[]>(() => {
    const count = this.bets.getNumberOfBets();
    const isConflict = count > 1 && this.bets.isConflict();
    const hasLiveBet = count > 1 && this.bets.hasLiveBet();
    return TYPES.map((type) => ({
      ...type,
      active: type.id === this.activeType(),
      disabled:
        count < type.minNumberOfBets ||
        count > type.maxNumberOfBets ||
        (isConflict && type.id !== Type.Single) ||
        (hasLiveBet && type.id === Type.System),
    }));
  });

  getTypeState(id: Type): TypeState {
    return this.typeStates()[id] as TypeState;
  }
}
