import { Component, computed, inject } from '@angular/core';
import { ServerClock } from '../../../../core/requests/server-clock.service';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { DateTextPipe } from '../../../../ui/pipes/date-text.pipe';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { FigureComponent } from '../../../../ui/views/figure.component';
import { SeenResults } from '../../services/placing/seen-results.service';
import { BetPlacements } from '../../services/placing/bet-placements.service';
import { ToggleService } from '../../toggle.service';
import { onBack } from './on-back';
import { PlacedCouponComponent } from '../../../coupon/placed-coupon.component';

/** If the bet is older than this many milliseconds, the dialog also shows when it was placed. */
const LATE = 60_000;

@Component({
  selector: 'place-bet-success',
  imports: [DateTextPipe, FigureComponent, ModalComponent, PlacedCouponComponent, StakePipe],
  templateUrl: './place-bet-success.component.html',
  styleUrl: '../../../coupon/placed-coupon.css',
})
export class PlaceBetSuccessComponent {
  private readonly results = inject(SeenResults);
  private readonly toggleService = inject(ToggleService);
  private readonly placements = inject(BetPlacements);
  private readonly clock = inject(ServerClock);

  protected readonly coupon = computed(() => {
    const result = this.placements.result();
    return result?.state === 'placed' ? result.coupon : undefined;
  });

  protected readonly isLate = computed(() => {
    const placement = this.placements.current();
    return !!placement && this.clock.now() - placement.trace.at > LATE;
  });

  constructor() {
    onBack(
      () => !!this.coupon(),
      () => this.onClose(),
    );
  }

  onClose(): void {
    const placement = this.placements.current();
    this.results.closeResult();
    // `selections` is empty if the player has started a new betslip since he placed the bet. The new betslip must stay
    // open when he closes the message about the placed bet.
    if (placement?.source !== 'betslip' || placement.selections.length) this.toggleService.toggle(false);
  }

  onCloseWithRetainSelections(): void {
    this.results.closeResultAndKeepBets();
  }
}
