import { Component, computed, inject, input } from '@angular/core';
import { type StakeWarnings, StakeWarningsService } from './stake-warnings.service';

/** Lists what is wrong with a stake. */
@Component({
  selector: 'betslip-selection-errors',
  template: `
    @for (text of texts(); track text) {
      <p class="limit">{{ text }}</p>
    }
  `,
  styles: `
    .limit {
      margin-top: var(--qv-1);
      color: var(--qv-down);
      font-size: var(--qv-text-xs);
      font-weight: var(--qv-medium);
    }
  `,
})
export class BetslipSelectionErrorsComponent {
  private readonly stakeWarnings = inject(StakeWarningsService);
  readonly warnings = input.required<StakeWarnings>();
  readonly fullStop = input(true);
  protected readonly texts = computed(() => this.stakeWarnings.textsOf(this.warnings(), this.fullStop()));
}
