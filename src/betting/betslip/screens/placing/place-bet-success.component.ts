import { DatePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { ServerClock } from '../../../../core/requests/server-clock.service';
import { WishesService } from '../../services/placing/wishes.service';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { FigureComponent } from '../../../../ui/views/figure.component';
import { PlaceBetService } from '../../services/placing/place-bet.service';
import { ToggleService } from '../../toggle.service';
import { onBack } from './on-back';
import { PlacedCouponComponent } from '../../../coupon/placed-coupon.component';

/** The placed coupon, as the sportsbook has taken it. */
@Component({
  selector: 'place-bet-success',
  imports: [DatePipe, FigureComponent, ModalComponent, PlacedCouponComponent, StakePipe],
  templateUrl: './place-bet-success.component.html',
  styleUrl: '../../../coupon/placed-coupon.css',
})
export class PlaceBetSuccessComponent {
  private readonly placeBetService = inject(PlaceBetService);
  private readonly toggleService = inject(ToggleService);
  private readonly wishes = inject(WishesService);
  private readonly clock = inject(ServerClock);

  protected readonly coupon = computed(() => {
    const result = this.placeBetService.result();
    return result?.state === 'placed' ? result.coupon : undefined;
  });

  protected readonly isLate = computed(() => this.clock.now() - Date.parse(this.coupon()?.created ?? '') > 60_000);

  constructor() {
    onBack(
      () => !!this.coupon(),
      () => this.onClose(),
    );
  }

  onClose(): void {
    const wish = this.wishes.current();
    this.placeBetService.closeResult();
    if (wish?.source !== 'betslip' || wish.selections.length) this.toggleService.toggle(false);
  }

  onCloseWithRetainSelections(): void {
    this.placeBetService.closeResultAndKeepBets();
  }
}
