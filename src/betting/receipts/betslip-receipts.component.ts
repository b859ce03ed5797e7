import { Component, computed, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { environment } from '../../environments/environment';
import type { MyBet } from '../../records/my-bet.model';
import { BetCopyTypes } from '../../records/shop.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { ModalService } from '../../ui/dialogs/modal.service';
import { PlaceBetService } from '../betslip/services/placing/place-bet.service';
import type { CouponData } from './receipt-data';
import { CouponService } from './receipt-queue.service';
import { PersonalWebsocketService } from './terminal-coupons.service';

/** Brings the betslip's receipts to the printer. There is nothing to see of it unless a printer keeps silent. */
@Component({
  selector: 'coupon',
  imports: [ModalComponent],
  template: `
    @for (job of questions(); track job) {
      <app-modal [navigateAfterClose]="false" (closeEvent)="couponService.settle(job)">
        <span class="modal-header">Drukarka nie odpowiada</span>
        <div class="modal-context">
          <p>Czy wydruk {{ numberOf(job.data) }} wyszedł z drukarki?</p>
          <div class="qv-options-grid">
            <button type="button" class="qv-btn qv-btn-main" (click)="couponService.settle(job, true)">Tak</button>
            <button type="button" class="qv-btn" (click)="couponService.settle(job, false)">
              Nie, wydrukuj ponownie
            </button>
          </div>
        </div>
      </app-modal>
    }
  `,
  styles: `
    p {
      margin-bottom: var(--qv-5);
    }
  `,
})
export class CouponComponent {
  protected readonly couponService = inject(CouponService);
  private readonly frame = viewChild(ModalComponent);
  private readonly dialogs = inject(ModalService);
  /** One at a time, and none while another dialog is open. */
  protected readonly questions = computed(() => {
    const isFree = this.dialogs.shown().every(({ data }) => data === this.frame());
    return isFree ? this.couponService.unanswered().slice(0, 1) : [];
  });
  private readonly authorizationService = inject(AuthorizationService);
  private readonly personalWebsocketService = inject(PersonalWebsocketService);

  constructor() {
    const { betPlacedSubject, couponInitialized } = inject(PlaceBetService);
    betPlacedSubject.pipe(takeUntilDestroyed()).subscribe((coupon) => this.printPlaced(coupon));
    couponInitialized
      .pipe(takeUntilDestroyed())
      .subscribe((betslip) => this.couponService.addCouponDataToQueue(betslip));
  }

  protected numberOf(data: CouponData): string {
    const id = 'myBet' in data ? data.myBet.id : 'id' in data && data.id;
    return id ? `kuponu numer ${id}` : '';
  }

  private printPlaced(coupon: MyBet): void {
    // There the sportsbook lists it as unprinted too, perhaps before its answer is here.
    if (this.personalWebsocketService.isMainDisplay) this.personalWebsocketService.printCoupon(coupon);
    else this.couponService.addCouponDataToQueue(coupon);
    if (this.authorizationService.isLoggedInAsMerchant() && environment.merchant.merchantBetCopy !== BetCopyTypes.NONE)
      this.couponService.addCouponDataCopyToQueue(coupon);
  }
}
