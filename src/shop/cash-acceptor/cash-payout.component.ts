import { Component, inject } from '@angular/core';
import { LogOutButtonComponent } from '../../account/compulsory/log-out-button.component';
import { type Voucher, VouchersService } from '../../betting/receipts/vouchers.service';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { isPersonLoggedIn } from '../../session/person-here';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { ProcessingModalComponent } from '../../ui/dialogs/processing-modal.component';
import { CashPayoutService } from './cash-payout.service';

/**
 * The dialog for payouts at a terminal, both of its credit and of winnings. It stays open until the voucher has been
 * printed or postponed.
 */
@Component({
  selector: 'cash-payout',
  imports: [LogOutButtonComponent, ModalComponent, ProcessingModalComponent],
  template: `
    @if (payout.isSlow()) {
      <app-modal [isClosable]="false">
        <span class="modal-header">Wypłata</span>
        <div class="modal-context">
          <p class="qv-banner" role="alert">
            Wypłata trwa dłużej niż zwykle. Zostań przy terminalu: voucher zostanie wydrukowany, gdy wróci połączenie.
          </p>
          @if (payout.canBeCalledOff()) {
            <button type="button" class="qv-btn" (click)="payout.callOff()">Anuluj</button>
          }
        </div>
      </app-modal>
    } @else if (payout.isUnderWay()) {
      <processing-modal mobileHeaderTitle="wypłata" title="Trwa wypłata. Poczekaj na wydruk vouchera." />
    } @else if (vouchers.isPrinting()) {
      <processing-modal mobileHeaderTitle="wypłata" title="Voucher jest drukowany" />
    } @else if (vouchers.waiting()[0]; as voucher) {
      <app-modal [isClosable]="false">
        <span class="modal-header">Wypłata</span>
        @if (isPersonHere()) {
          <log-out-button class="modal-action" />
        }
        @let about = voucher.coupon ? ' za kupon numer ' + voucher.coupon : '';
        <div class="modal-context">
          @if (voucher.mayBeOut) {
            <p role="alert">Czy voucher{{ about }} wyszedł z drukarki?</p>
            <div class="qv-options-grid">
              <button type="button" class="qv-btn qv-btn-main" (click)="confirmPrinted(voucher)">Tak</button>
              <button type="button" class="qv-btn" (click)="vouchers.printAgain(voucher)">
                Nie, wydrukuj ponownie
              </button>
            </div>
          } @else {
            <p class="qv-banner is-error" role="alert">
              Voucher{{ about }} nie został wydrukowany. Zostań przy terminalu: spróbuj ponownie albo poproś pracownika
              o pomoc.
            </p>
            <button type="button" class="qv-btn qv-btn-main" (click)="vouchers.print()">Wydrukuj ponownie</button>
            @if (vouchers.unprintable().includes(voucher.url)) {
              <button type="button" class="qv-btn" (click)="vouchers.setAside(voucher)">Odłóż na później</button>
            }
          }
        </div>
      </app-modal>
    }
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-3);
    }
  `,
})
export class CashPayoutComponent {
  protected readonly payout = inject(CashPayoutService);
  protected readonly vouchers = inject(VouchersService);
  protected readonly isPersonHere = isPersonLoggedIn();
  private readonly tapShield = inject(TapShieldService);

  protected confirmPrinted(voucher: Voucher): void {
    this.vouchers.remove(voucher);
    // The same question about the next voucher may follow. A double tap must not answer it, too.
    this.tapShield.raise();
  }
}
