import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateFormatTransformPipe } from '../../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../../offer/odds/rate.service';
import type { MyBet } from '../../../records/my-bet.model';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { StakePipe } from '../../../ui/pipes/stake.pipe';
import { prepareSystemData } from '../../betslip/services/placing/system-data';

const TYPE_NAMES: Record<MyBet['type'], string> = { single: 'Pojedynczy', combi: 'Kombi', system: 'System' };

/** The summary of a coupon that was cashed out early. */
@Component({
  selector: 'early-cashout-success',
  imports: [AmountPipe, DatePipe, ModalComponent, RateFormatTransformPipe, StakePipe],
  templateUrl: './early-cashout-success.component.html',
  // It looks like the summary of the placed coupon.
  styleUrl: '../../betslip/screens/placing/place-bet-success.component.css',
})
export class EarlyCashoutSuccessComponent {
  readonly payoutBet = input.required<MyBet>();
  protected readonly modal = viewChild.required(ModalComponent);
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  protected readonly typeNames = TYPE_NAMES;
  protected readonly systemData = computed(() =>
    this.payoutBet().type === 'system' ? prepareSystemData(this.payoutBet()) : undefined,
  );
  protected readonly items = computed(
    () => this.systemData()?.betItems ?? this.payoutBet().bets.flatMap(({ betItems }) => betItems),
  );
}
