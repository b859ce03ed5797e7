import { Service, signal } from '@angular/core';

export interface Conflict {
  /** Id of a selection that may not stand beside another one. */
  conflictedSelection: number;
}

/** Conflicts of the last validation. */
@Service()
export class ConflictService {
  private readonly ids = signal<ReadonlySet<number>>(new Set());

  setConflicts(conflicts: readonly Conflict[]): void {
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
