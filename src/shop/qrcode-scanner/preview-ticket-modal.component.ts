import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { catchError, filter, map, of, switchMap } from 'rxjs';
import { ServerClock } from '../../core/requests/server-clock.service';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { MyBetsService } from '../../betting/my-bets/my-bets.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { environment } from '../../environments/environment';
import type { MyBet } from '../../records/my-bet.model';
import { BetCopyTypes } from '../../records/shop.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { lookupMessage } from './qrcode-type-recognition.service';

const NOTICE_TIME = 10_000;
const WRONG_CODE = 'Zły kod kuponu.';

/**
 * Opens when somebody scans a provisional ticket. Cashiers can print the valid ticket here. Customers are only told to
 * exchange theirs.
 */
@Component({
  selector: 'preview-ticket-modal',
  imports: [ModalComponent],
  template: `
    <app-modal>
      <span class="modal-header">Kupon</span>
      <div class="modal-context">
        @if (isLoggedInAsMerchant) {
          @if (error() || couponExpired()) {
            <p class="qv-banner is-error" role="alert">{{ error() || 'Kupon wygasł' }}</p>
          } @else {
            <h3>Dane zakładu zostały poprawnie załadowane.</h3>
          }
          @if (displayButtonPrint()) {
            <button type="button" class="qv-btn" [class.qv-btn-main]="!couponExpired()" (click)="printCoupon()">
              Wydrukuj Kupon
            </button>
          }
          @if (displayButtonCouponPrinted()) {
            <button type="button" class="qv-btn" (click)="couponPrinted()">Kupon wydrukowany</button>
          }
        } @else {
          <h3>TO NIE JEST POTWIERDZENIE ZAKŁADU</h3>
          <p>Zamień ten kupon na aktualne potwierdzenie zakładu.</p>
          <button type="button" class="qv-btn qv-btn-main" (click)="closeModal()">OK</button>
        }
      </div>
    </app-modal>
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-4);
    }
  `,
})
export class PreviewTicketModalComponent {
  private readonly clock = inject(ServerClock);
  private readonly couponService = inject(CouponService);
  private readonly myBetsService = inject(MyBetsService);
  private readonly dialogs = inject(DialogOutletService);
  protected readonly isLoggedInAsMerchant = inject(AuthorizationService).isLoggedInAsMerchant();

  private readonly bet = signal<MyBet | null>(null);
  protected readonly error = signal('');
  protected readonly couponExpired = signal(false);
  protected readonly displayButtonPrint = signal(false);
  protected readonly displayButtonCouponPrinted = signal(false);

  constructor() {
    if (this.isLoggedInAsMerchant) this.followTicket();
    else {
      const closing = setTimeout(() => this.closeModal(), NOTICE_TIME);
      inject(DestroyRef).onDestroy(() => clearTimeout(closing));
    }
  }

  protected printCoupon(): void {
    const bet = this.bet();
    if (!bet) return;
    this.couponService.addCouponDataToQueue(bet);
    if (bet.merchantData && environment.merchant.merchantBetCopy !== BetCopyTypes.NONE)
      this.couponService.addCouponDataCopyToQueue(bet);
    this.displayButtonPrint.set(false);
    this.displayButtonCouponPrinted.set(true);
  }

  protected couponPrinted(): void {
    this.closeModal();
  }

  protected closeModal(): void {
    void this.dialogs.close('preview-ticket-modal');
  }

  private followTicket(): void {
    inject(ActivatedRoute)
      .queryParamMap.pipe(
        map((params) => params.get('uuid') ?? ''),
        filter(Boolean),
        switchMap((uuid) => {
          this.reset();
          if (!isBetCode(uuid)) return of(WRONG_CODE);
          return this.myBetsService.getDataByUuid(uuid).pipe(catchError((error: unknown) => of(lookupMessage(error))));
        }),
        takeUntilDestroyed(),
      )
      .subscribe((answer) => {
        if (typeof answer === 'string') this.error.set(answer);
        else if (!answer.id) this.error.set(WRONG_CODE);
        else this.show(answer as MyBet);
      });
  }

  private reset(): void {
    this.error.set('');
    for (const flag of [this.couponExpired, this.displayButtonPrint, this.displayButtonCouponPrinted]) flag.set(false);
  }

  /** Offers to print the ticket, even if it has expired. */
  private show(bet: MyBet): void {
    const age = this.clock.now() - new Date(bet.created).getTime();
    this.bet.set(bet);
    this.couponExpired.set(age > environment.merchant.couponMerchantConfirmation.preBetLiveTime);
    this.displayButtonPrint.set(true);
  }
}

const isBetCode = (id: string): boolean => id.length === 22 || id.length === 11;
