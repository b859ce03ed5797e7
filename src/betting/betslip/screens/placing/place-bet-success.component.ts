import { DatePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateService } from '../../../../offer/odds/rate.service';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import type { MyBet } from '../../../../records/my-bet.model';
import { RateFormatTransformPipe } from '../../../../offer/odds/rate-format-transform.pipe';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { PlaceBetService } from '../../services/placing/place-bet.service';
import { ToggleService } from '../../toggle.service';

const TYPE_NAMES: Record<MyBet['type'], string> = { single: 'Pojedynczy', combi: 'Kombi', system: 'System' };

/** The placed coupon, as the sportsbook has taken it. */
@Component({
  selector: 'place-bet-success',
  imports: [DatePipe, ModalComponent, RateFormatTransformPipe, StakePipe],
  templateUrl: './place-bet-success.component.html',
  styleUrl: './place-bet-success.component.css',
})
export class PlaceBetSuccessComponent {
  private readonly placeBetService = inject(PlaceBetService);
  private readonly toggleService = inject(ToggleService);
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  protected readonly typeNames = TYPE_NAMES;

  protected readonly coupon = computed(() => {
    const result = this.placeBetService.result();
    return result?.state === 'placed' ? result.coupon : undefined;
  });
  protected readonly systemData = computed(() => {
    const coupon = this.coupon();
    return coupon?.type === 'system' ? this.placeBetService.prepareSystemData(coupon) : undefined;
  });
  protected readonly items = computed(
    () => this.systemData()?.betItems ?? this.coupon()?.bets.flatMap(({ betItems }) => betItems) ?? [],
  );

  onClose(): void {
    this.placeBetService.closeResult();
    this.toggleService.toggle(false);
  }

  onCloseWithRetainSelections(): void {
    this.placeBetService.closeResultAndKeepBets();
  }
}
