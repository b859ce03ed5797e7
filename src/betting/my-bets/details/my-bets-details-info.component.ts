import { Component, computed, inject, input, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateFormatTransformPipe } from '../../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../../offer/odds/rate.service';
import type { MyBet } from '../../../records/my-bet.model';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { FigureComponent } from '../../../ui/views/figure.component';
import { isOpen } from '../../coupon/coupon';

/** Odds, stake and winnings of a coupon. A tap shows further figures. */
@Component({
  selector: 'my-bets-details-info',
  imports: [AmountPipe, FigureComponent, RateFormatTransformPipe],
  templateUrl: './my-bets-details-info.component.html',
  styleUrl: './my-bets-details-info.component.css',
})
export class MyBetsDetailsInfoComponent {
  readonly myBet = input.required<MyBet>();
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  protected readonly isCollapsed = signal(true);
  protected readonly isOpen = computed(() => isOpen(this.myBet()));

  protected toggleCollapse(): void {
    this.isCollapsed.update((isCollapsed) => !isCollapsed);
  }
}
