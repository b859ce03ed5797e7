import { Component, inject, input, viewChild } from '@angular/core';
import { environment } from '../../../environments/environment';
import type { MyBet, SystemData } from '../../../records/my-bet.model';
import { BetCopyTypes } from '../../../records/shop.enums';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { getSystemDataTypes, prepareSystemData } from '../../coupon/system-data';
import { CouponService } from '../../receipts/receipt-queue.service';

@Component({
  selector: 'div[my-bets-details-reprint-coupon-btn]',
  imports: [ModalComponent],
  template: `
    <button type="button" class="qv-btn" (click)="print()">Wydrukuj kupon ponownie</button>
    <app-modal cssClasses="modal-reprint-coupon" [autoOpen]="false">
      <span class="modal-header qv-cap">ponowny wydruk kuponu</span>
      <p class="modal-context">Próba ponownego wydruku została zapisana na serwerze</p>
    </app-modal>
  `,
  styles: `
    .qv-btn {
      width: 100%;
    }
  `,
})
export class MyBetsDetailsReprintCouponBtnComponent {
  readonly myBet = input.required<MyBet>();
  private readonly couponService = inject(CouponService);
  private readonly session = inject(AuthorizationService);
  private readonly reprintActionModal = viewChild.required(ModalComponent);

  protected print(): void {
    this.reprintActionModal().show();
    const coupon = this.myBet();
    const job = coupon.type === 'system' ? { ...coupon, systemData: systemDataOf(coupon) } : coupon;
    this.couponService.addCouponDataToQueue(job);
    if (this.session.isLoggedInAsMerchant() && environment.merchant.merchantBetCopy !== BetCopyTypes.NONE)
      this.couponService.addCouponDataCopyToQueue(job);
  }
}

function systemDataOf(coupon: MyBet): SystemData {
  const { numberOfBets, betItems } = prepareSystemData(coupon, true);
  // Print jobs are stored as JSON. The coupon already contains the bets, so each item's own copy (`parentBet`) is left
  // out.
  const items = betItems?.map(({ parentBet: _, ...item }) => item);
  return { numberOfBets, betItems: items, types: getSystemDataTypes(coupon) };
}
