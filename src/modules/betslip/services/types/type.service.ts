import { Service, inject } from '@angular/core';
import { notBuilt } from '../../../core/not-built';
import type { Type } from '../../../shared/enums/betslip.enums';
import { type TypeState, TypeStateService } from './type-state.service';

/** Which bet type is active, and what the player is told when one is refused. */
@Service()
export class TypeService {
  private readonly states = inject(TypeStateService);
  readonly activeType = this.states.activeType.asReadonly();
  readonly typeStates = this.states.typeStates;

  getActiveTypeState(): TypeState {
    return this.states.getTypeState(this.activeType());
  }
  /** A tab was chosen: takes the stake over, then activates the type or tells why not. */
  onChangeActiveType(type: Type): void {
    notBuilt(type);
  }
  /** Validates the active type; true once an answer was applied, false when none came or a later one took its place. */
  validateSelections(): Promise<boolean> {
    return notBuilt();
  }
  /** Fewer bets than the type needs. */
  checkMinNumberOfBetsExceed(type: Type): boolean {
    return notBuilt(type);
  }
}
