import { Service, signal } from '@angular/core';
import type { BetConflict } from '../../../../records/betslip-answers.model';

/** Remembers which selections can't be combined with each other, according to the last validation. */
@Service()
export class ConflictService {
  private readonly ids = signal<ReadonlySet<number>>(new Set());

  setConflicts(conflicts: readonly BetConflict[]): void {
    this.ids.set(new Set(conflicts.map((conflict) => conflict.conflictedSelection)));
  }
  clearConflicts(): void {
    this.setConflicts([]);
  }
  checkForConflict(selectionId: number): boolean {
    return this.ids().has(selectionId);
  }
  isConflict(selectionIds: readonly number[]): boolean {
    return selectionIds.some((id) => this.checkForConflict(id));
  }
}
