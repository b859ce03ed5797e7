import { formatDate } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { type Voucher, VouchersService } from '../../betting/receipts/vouchers.service';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { amountText } from '../../core/money/money';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { config } from '../../environments/config';
import { UserType } from '../../records/account.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { playerAtTerminal, isPersonLoggedIn } from '../../session/person-here';
import { TerminalAuthorizationService } from '../../session/terminal-authorization.service';
import { MoneyDepositService } from '../../shop/cash-acceptor/money-deposit.service';
import { MoneyAmountPipe } from '../../ui/pipes/money-amount.pipe';

/**
 * The terminal's part of the header. It shows the balance from which bets are paid, and buttons for payouts, vouchers
 * and logins.
 */
@Component({
  selector: 'terminal-account',
  imports: [MoneyAmountPipe],
  template: `
    @if (isLoggedIn()) {
      <div class="qv-account">
        <small class="owner">Stan konta{{ account() ? ': ' + account() : '' }}</small>
        <b>{{ balance() | moneyAmount }}{{ bonusText() }} {{ currency() }}</b>
        @if (money.awaitedSum()) {
          <small role="status">
            + {{ money.awaitedSum() | moneyAmount }} {{ currency()
            }}{{ money.isNoteRefused() ? ': poproś pracownika o pomoc' : ' oczekuje' }}
          </small>
        }
        @if (isPersonHere() && money.terminalCredit()) {
          <small
            >W terminalu: {{ money.terminalCredit() | moneyAmount }} {{ currency() }}. Wyloguj się, aby wypłacić.</small
          >
        }
      </div>
    }
    @if (receipts.hasKeptTickets()) {
      @if (receipts.blocksSales()) {
        <small class="notice" role="status">
          Brak wydruku: terminal nie przyjmuje zakładów ani banknotów i nie wypłaca
        </small>
      }
      <button type="button" class="qv-btn qv-btn-sm" (click)="receipts.printKeptTickets()">Wydrukuj ponownie</button>
    }
    <div class="waiting">
      @for (coupon of removableTickets(); track coupon) {
        <button type="button" class="qv-btn qv-btn-sm" (click)="removeTicket(coupon)">Wydruk czeka</button>
      }
      @for (voucher of vouchers.putAside(); track voucher.url) {
        <button type="button" class="qv-btn qv-btn-sm" (click)="takeUp(voucher)">Voucher czeka</button>
      }
    </div>
    @if (money.credit() > 0) {
      <button type="button" class="qv-btn qv-btn-main qv-btn-sm" (click)="withdraw()">Wypłać</button>
    }
    @if (canLogIn()) {
      <button type="button" class="qv-btn qv-btn-main qv-btn-sm" (click)="logIn()">
        <span class="qv-cap">login</span>
      </button>
    }
    @if (canLogOut()) {
      <button type="button" class="qv-btn qv-btn-sm" (click)="logOut()">Wyloguj</button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      gap: var(--qv-2);
    }
    .owner {
      max-width: 14rem;
      justify-self: end;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .notice {
      max-width: 14rem;
    }
    /* The strip of waiting receipts scrolls, because many of them would push the other buttons off the screen. */
    .waiting {
      display: flex;
      gap: var(--qv-2);
      max-width: 8.5rem;
      overflow-x: auto;
      scrollbar-width: var(--qv-strip-bar);
    }
    .waiting .qv-btn {
      flex: none;
    }
    .waiting:empty {
      display: none;
    }
  `,
})
export class TerminalAccountComponent {
  private readonly session = inject(AuthorizationService);
  private readonly terminal = inject(TerminalAuthorizationService);
  private readonly navigationService = inject(NavigationService);
  private readonly messages = inject(CommonModalService);
  protected readonly money = inject(MoneyDepositService);
  private readonly dialogs = inject(DialogOutletService);
  protected readonly receipts = inject(CouponService);
  protected readonly vouchers = inject(VouchersService);
  protected readonly isPersonHere = isPersonLoggedIn();
  protected readonly account = playerAtTerminal();

  /** Numbers of the coupons whose unprinted tickets can be removed. Only a cashier can do that. */
  protected readonly removableTickets = computed(() =>
    this.session.userType() === UserType.merchant ? this.receipts.releasedCoupons() : [],
  );
  protected readonly isLoggedIn = toSignal(this.session.isLoggedIn);
  protected readonly balance = toSignal(this.session.balance);
  private readonly bonusBalance = toSignal(this.session.bonusBalance);
  protected readonly bonusText = computed(() => (this.bonusBalance() ? ` + ${amountText(this.bonusBalance()!)}` : ''));
  protected readonly currency = toSignal(this.session.currency);
  protected readonly canLogIn = toSignal(this.terminal.canShowLoginButton);
  protected readonly canLogOut = toSignal(this.terminal.canShowLogoutButton);

  protected withdraw(): void {
    const message = `Wypłata ${amountText(this.money.credit())} ${this.currency() ?? ''}. Otrzymasz voucher.`;
    this.messages.confirm({ message, callback: () => void this.money.withdraw() });
  }

  /**
   * Called when somebody taps an unprinted voucher. A customer can print it. A cashier can remove it, because only he
   * knows whether it was paid at the counter.
   */
  protected takeUp(voucher: Voucher): void {
    const { amount, at, coupon } = voucher;
    const isCashier = this.session.isLoggedInAsMerchant();
    const about = [
      coupon && `za kupon numer ${coupon}`,
      // Anybody at the terminal can open this message, so it tells only a cashier how much the voucher is worth.
      isCashier && amount && `na ${amountText(amount)} ${this.currency() ?? ''}`,
      at && `z ${formatDate(at, 'dd.MM, HH:mm', config.locale)}`,
    ];
    const name = ['Voucher', ...about].filter(Boolean).join(' ');
    if (isCashier) {
      const message = `${name} nie został wydrukowany. Potwierdź, aby go usunąć, jeśli pieniądze są już wypłacone.`;
      this.messages.confirm({ message, callback: () => this.vouchers.remove(voucher) });
    } else
      this.messages.confirm({ message: `${name}. Potwierdź, aby go wydrukować.`, callback: () => this.print(voucher) });
  }

  protected removeTicket(coupon: number): void {
    const message =
      `Wydruk kuponu numer ${coupon} nie wyszedł z drukarki. Terminal spróbuje ponownie, gdy się wylogujesz. ` +
      'Potwierdź, aby usunąć wydruk, jeśli klient już go nie potrzebuje.';
    // The dialog may still be open when the cashier is gone.
    const remove = () => this.removableTickets().includes(coupon) && this.receipts.removeReleased(coupon);
    this.messages.confirm({ message, callback: remove });
  }

  private print(voucher: Voucher): void {
    this.vouchers.setAside(voucher, false);
    void this.vouchers.print();
  }

  protected logIn(): void {
    void this.navigationService.navigateToLogin();
  }

  protected logOut(): void {
    void this.dialogs.openAtOnce('logout');
  }
}
