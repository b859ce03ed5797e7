import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ErrorsService } from '../../errors/errors.service';
import { RateService } from '../../../../offer/odds/rate.service';
import { eError } from '../../../../records/betslip.enums';
import type { Selection } from '../../../../records/market.model';
import { RateFormatTransformPipe } from '../../../../offer/odds/rate-format-transform.pipe';

/** A bet's odds. A rise or fall is marked for a moment, and for as long as the player is asked to accept it. */
@Component({
  selector: 'betslip-rate',
  imports: [RateFormatTransformPipe],
  template: `
    @let rate = selection().rate;
    <!-- Every change of odds creates a new element, so that the arrow's fade-out restarts. -->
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
    /* Room for the arrow is always kept free on the left, so that the odds of all bets are aligned. */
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
