import { DecimalPipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { FigureComponent } from '../../../ui/views/figure.component';
import type { ListedBet } from '../my-bets.service';

@Component({
  selector: 'my-bets-list-item-mobile',
  imports: [DateTextPipe, DecimalPipe, FigureComponent],
  templateUrl: './my-bets-list-item-mobile.component.html',
  styles: `
    button {
      width: 100%;
      text-align: left;
    }
    /* Keeps a long amount within its column. */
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
  /** Emits when the animation for a changed cash-out offer has ended. */
  readonly marksShown = output<void>();
  protected readonly isReturned = computed(() => this.myBet().status.label === 'return');
}
