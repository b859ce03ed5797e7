import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ErrorsService } from '../../errors/errors.service';
import { RateService } from '../../../../offer/odds/rate.service';
import { eError } from '../../../../records/betslip.enums';
import type { Selection } from '../../../../records/market.model';
import { RateFormatTransformPipe } from '../../../../offer/odds/rate-format-transform.pipe';

/**
 * Shows the odds of a bet. An arrow marks new odds for a moment. If the player has to accept the new odds, the arrow
 * stays until he has decided.
 */
@Component({
  selector: 'betslip-rate',
  imports: [RateFormatTransformPipe],
  template: `
    @let rate = selection().rate;
    <!-- Tracking by text creates a new element whenever the odds change. This restarts the arrow's animation. -->
    @for (text of [rate | rateFormatTransform: rateType()]; track text) {
      <span
        class="sb-rate"
        [class.is-increased-betslip]="rate.isIncreased"
        [class.is-decreased-betslip]="rate.isDecreased"
        [class.is-kept]="isAsked()"
        >{{ text }}</span
      >
    }
  `,
  styles: `
    /* The padding leaves room for the arrow, so that all odds are aligned. */
    .sb-rate {
      display: block;
      position: relative;
      padding-left: 0.9em;
    }
    .sb-rate::before {
      position: absolute;
      left: 0;
      top: 0.3em;
      font-size: 0.7em;
      animation: qv-fade calc(var(--qv-flash) / 6) calc(var(--qv-flash) * 5 / 6) ease-in-out both;
    }
    .is-increased-betslip::before {
      content: '▲';
      content: '▲' / 'wzrost';
      color: var(--qv-up);
    }
    .is-decreased-betslip::before {
      content: '▼';
      content: '▼' / 'spadek';
      color: var(--qv-down);
    }
    .is-kept::before {
      animation: none;
    }
  `,
})
export class BetslipRateComponent {
  readonly selection = input.required<Selection>();
  private readonly errorsService = inject(ErrorsService);
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  protected readonly isAsked = computed(() => this.errorsService.getError(eError.RatesChanged).visible);
}
