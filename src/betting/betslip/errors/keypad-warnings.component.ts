import { Component, computed, inject, input } from '@angular/core';
import { type SummaryWarnings, StakeWarningsService } from './stake-warnings.service';

/** Lists what is wrong with the stake that the player is typing. */
@Component({
  selector: 'betslip-virtual-keyboard-selection-errors',
  template: `
    <div role="status">
      @for (text of texts(); track text) {
        <p class="qv-banner is-error">{{ text }}</p>
      }
    </div>
  `,
  styles: `
    .qv-banner {
      margin-top: var(--qv-2);
    }
  `,
})
export class KeypadWarningsComponent {
  private readonly stakeWarnings = inject(StakeWarningsService);
  readonly warnings = input.required<SummaryWarnings>();
  protected readonly texts = computed(() => this.stakeWarnings.textsOf(this.warnings()));
}
