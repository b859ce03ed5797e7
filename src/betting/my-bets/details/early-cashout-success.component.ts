import { Component, computed, input, viewChild } from '@angular/core';
import type { MyBet } from '../../../records/my-bet.model';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { FigureComponent } from '../../../ui/views/figure.component';
import { PlacedCouponComponent } from '../../coupon/placed-coupon.component';

@Component({
  selector: 'early-cashout-success',
  imports: [AmountPipe, FigureComponent, ModalComponent, PlacedCouponComponent],
  template: `
    @let bet = payoutBet();
    <app-modal cssClasses="modal-placed">
      <span class="modal-header">Podsumowanie</span>
      <div class="modal-context">
        <placed-coupon [coupon]="bet" [tax]="tax()" [hasOdds]="bet.type === 'single'">
          <div class="figure">
            <dt>Cash-out</dt>
            <dd class="is-main" [appFigure]="bet.payout.net | amount: bet.currency"></dd>
          </div>
        </placed-coupon>
        <div class="buttons">
          <button type="button" class="qv-btn qv-btn-main" (click)="modal().close()">
            <span class="qv-cap">zamknij</span>
          </button>
        </div>
      </div>
    </app-modal>
  `,
  styleUrl: '../../coupon/placed-coupon.css',
})
export class EarlyCashoutSuccessComponent {
  readonly payoutBet = input.required<MyBet>();
  protected readonly modal = viewChild.required(ModalComponent);
  protected readonly tax = computed(() => {
    const amount = this.payoutBet().payout.tax;
    return amount > 0 ? { name: 'Podatek od wygranej', amount } : undefined;
  });
}
