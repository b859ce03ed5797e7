import { Component, computed, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { environment } from '../../environments/environment';
import type { MyBet } from '../../records/my-bet.model';
import { BetCopyTypes } from '../../records/shop.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { ModalService } from '../../ui/dialogs/modal.service';
import { PlaceBetService } from '../betslip/services/placing/place-bet.service';
import { OwedReceipts } from './owed-receipts.service';
import type { CouponData } from './receipt-data';
import { CouponService } from './receipt-queue.service';
import { PersonalWebsocketService } from './terminal-coupons.service';

/** A dialog that asks whether a receipt was printed. */
interface Question {
  readonly about: unknown;
  readonly title: string;
  readonly data: CouponData;
  readonly settle: (wasPrinted: boolean) => void;
  /** Runs when the dialog is closed without an answer. If `dismiss` is missing, only an answer closes the dialog. */
  readonly dismiss?: () => void;
}

/**
 * Sends the betslip's receipts to the print queue. If the app can't tell whether a receipt was printed, a dialog asks
 * the user.
 */
@Component({
  selector: 'coupon',
  imports: [ModalComponent],
  template: `
    @for (question of questions(); track question.about) {
      <app-modal [navigateAfterClose]="false" [isClosable]="!!question.dismiss" (closeEvent)="question.dismiss?.()">
        <span class="modal-header">{{ question.title }}</span>
        <div class="modal-context">
          <p>Czy wydruk {{ numberOf(question.data) }} wyszedł z drukarki?</p>
          <div class="qv-options-grid">
            <button type="button" class="qv-btn qv-btn-main" (click)="question.settle(true)">Tak</button>
            <button type="button" class="qv-btn" (click)="question.settle(false)">Nie, wydrukuj ponownie</button>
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
  private readonly couponService = inject(CouponService);
  private readonly owed = inject(OwedReceipts);
  private readonly frame = viewChild(ModalComponent);
  private readonly dialogs = inject(ModalService);
  /** The dialogs to show: at most one at a time, and none while any other dialog is open. */
  protected readonly questions = computed(() => {
    const isFree = this.dialogs.shown().every(({ data }) => data === this.frame());
    return isFree ? [...this.ofSilentPrinter(), ...this.ofLastRun()].slice(0, 1) : [];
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

  private ofSilentPrinter(): Question[] {
    return this.couponService.unanswered().map((job) => ({
      about: job,
      title: 'Drukarka nie odpowiada',
      data: job.data,
      settle: (wasPrinted) => this.couponService.settle(job, wasPrinted),
      dismiss: () => this.couponService.settle(job),
    }));
  }

  private ofLastRun(): Question[] {
    return this.owed.left().map((receipt) => ({
      about: receipt.key,
      title: 'Niedokończony wydruk',
      data: receipt.data,
      settle: (wasPrinted) => this.couponService.settleOwed(receipt, wasPrinted),
    }));
  }

  private printPlaced(coupon: MyBet): void {
    // A terminal receives each new coupon twice: from the betslip and from the sportsbook. `printCoupon` prints it only
    // once.
    if (this.personalWebsocketService.isMainDisplay) this.personalWebsocketService.printCoupon(coupon);
    else this.couponService.addCouponDataToQueue(coupon);
    if (this.authorizationService.isLoggedInAsMerchant() && environment.merchant.merchantBetCopy !== BetCopyTypes.NONE)
      this.couponService.addCouponDataCopyToQueue(coupon);
  }
}
