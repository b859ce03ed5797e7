import { DecimalPipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { FigureComponent } from '../../../ui/views/figure.component';
import type { ListedBet } from '../my-bets.service';

/** One coupon of the list. */
@Component({
  selector: 'my-bets-list-item-mobile',
  imports: [DateTextPipe, DecimalPipe, FigureComponent],
  templateUrl: './my-bets-list-item-mobile.component.html',
  styles: `
    button {
      width: 100%;
      text-align: left;
    }
    /* No amount is wider than its column. */
    span {
      min-width: 0;
      max-width: 100%;
    }
    button:active {
      background: var(--qv-fill);
    }
  `,
})
export class MyBetsListItemMobileComponent {
  readonly myBet = input.required<ListedBet>();
  readonly chosen = output<void>();
  /** The rise or fall has been shown. */
  readonly marksShown = output<void>();
  protected readonly isReturned = computed(() => this.myBet().status.label === 'return');
}
