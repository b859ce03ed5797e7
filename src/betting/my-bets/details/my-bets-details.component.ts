import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { filter, merge, skip } from 'rxjs';
import { environment } from '../../../environments/environment';
import { MobileMenuBottomService } from '../../../core/page/mobile-menu-bottom.service';
import { SettingsService } from '../../../core/sportsbook/settings.service';
import { CashoutType, UserType } from '../../../records/account.enums';
import { SelectionStatus } from '../../../records/selection-status';
import { AuthorizationService } from '../../../session/authorization.service';
import { LoginInvitationComponent } from '../../../session/navigation/login-invitation.component';
import { playerAtTerminal } from '../../../session/person-here';
import { PlayerSession } from '../../../session/player-session';
import { MyBetsFiltersService } from '../../../ui/lists/my-bets-filters.service';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { CouponService } from '../../receipts/receipt-queue.service';
import { VouchersService } from '../../receipts/vouchers.service';
import { MAY_BE_PAID } from '../cash-outs.service';
import { refreshPeriodically } from '../refresh-periodically';
import { MyBetsService } from '../my-bets.service';
import { OpenedCoupon } from '../opened-coupon.service';
import { IN_CREDIT, PayoutsService } from '../payout/payouts.service';
import { MyBetsSystemDetailsListComponent } from '../system/my-bets-system-details-list.component';
import { EarlyCashoutErrorComponent } from './early-cashout-error.component';
import { EarlyCashoutSuccessComponent } from './early-cashout-success.component';
import { MyBetsDetailsEarlyCashoutComponent } from './my-bets-details-early-cashout.component';
import { MyBetsDetailsInfoComponent } from './my-bets-details-info.component';
import { MyBetsDetailsListComponent } from './my-bets-details-list.component';
import { MyBetsDetailsPayoutBtnComponent } from './my-bets-details-payout-btn.component';
import { MyBetsDetailsPrintPayoutConfirmationBtnComponent } from './my-bets-details-print-payout-confirmation-btn.component';
import { MyBetsDetailsReprintCouponBtnComponent } from './my-bets-details-reprint-coupon-btn.component';
import { MyBetsNavMobileComponent } from './my-bets-nav-mobile.component';

/** The page of a single coupon. Anybody who has the coupon's code may open it. */
@Component({
  selector: 'my-bets-details',
  imports: [
    AmountPipe,
    DateTextPipe,
    EarlyCashoutErrorComponent,
    EarlyCashoutSuccessComponent,
    LoadingStateComponent,
    LoginInvitationComponent,
    MyBetsDetailsEarlyCashoutComponent,
    MyBetsDetailsInfoComponent,
    MyBetsDetailsListComponent,
    MyBetsDetailsPayoutBtnComponent,
    MyBetsDetailsPrintPayoutConfirmationBtnComponent,
    MyBetsDetailsReprintCouponBtnComponent,
    MyBetsNavMobileComponent,
    MyBetsSystemDetailsListComponent,
  ],
  providers: [OpenedCoupon],
  templateUrl: './my-bets-details.component.html',
  styleUrl: './my-bets-details.component.css',
})
export class MyBetsDetailsComponent {
  protected readonly opened = inject(OpenedCoupon);
  protected readonly payouts = inject(PayoutsService);
  private readonly session = inject(AuthorizationService);
  protected readonly player = inject(PlayerSession).playerHash;
  protected readonly vouchers = inject(VouchersService);

  protected readonly cashoutTypes = CashoutType;
  protected readonly mayBePaid = MAY_BE_PAID;
  protected readonly inCredit = IN_CREDIT;
  protected readonly requestsConfirmation = environment.merchant.requestPayoutConfirmation;
  private readonly scannedTicket = inject(MyBetsService).scannedTicket;
  private readonly settingsCashoutTypes = signal<readonly CashoutType[]>([]);
  private readonly isLoggedIn = toSignal(this.session.isLoggedIn);
  /**
   * After a login, payouts must wait for the user info. Until it has loaded, a cashier looks like a player, and a
   * payout would go to the cashier's own account.
   */
  protected readonly canPayOut = computed(
    () => (this.isLoggedIn() === false || !!this.session.userType()) && !!this.opened.coupon()?.isCashoutAvailable,
  );

  /**
   * The account that is logged in at a terminal. The payout button names this account, because a previous customer may
   * have forgotten to log out.
   */
  protected readonly account = playerAtTerminal();
  protected readonly isTerminal = computed(() => this.session.userType() === UserType.terminal);
  private readonly isPrinterStuck = inject(CouponService).blocksSales;
  /**
   * Whether payouts are blocked because the terminal can't print. A payout goes into the terminal's credit, and without
   * a printed voucher, the next customer would get the money.
   */
  protected readonly isWithoutPaper = computed(() => this.isTerminal() && this.isPrinterStuck());
  protected readonly isMerchant = computed(() => this.session.userType() === UserType.merchant);
  protected readonly selectPayoutCashoutType = computed(() =>
    this.isMerchant() ? CashoutType.MERCHANT : CashoutType.CURRENT_SESSION,
  );
  protected readonly canShowPayoutButton = computed(() => {
    const types = this.settingsCashoutTypes();
    // If the cashier has just scanned this coupon's ticket, the customer is at the counter.
    const isAtCounter = this.isMerchant() && this.opened.coupon()?.uuid === this.scannedTicket();
    return types.includes(CashoutType.CURRENT_SESSION) || (isAtCounter && types.includes(CashoutType.MERCHANT));
  });
  protected readonly canShowCashvioPayoutButton = computed(
    () => this.settingsCashoutTypes().includes(CashoutType.CASHVIO) && !this.isMerchant() && !this.isPrinterStuck(),
  );
  protected readonly canShowReprintCouponButton = computed(() => {
    const coupon = this.opened.coupon();
    if (!coupon || !this.isMerchant()) return false;
    const { label } = coupon.status;
    return coupon.isCashoutAvailable || (label !== SelectionStatus.Won && label !== SelectionStatus.Return);
  });
  protected readonly voucher = computed(() => {
    const coupon = this.opened.coupon();
    return coupon && this.vouchers.of(coupon.id);
  });

  constructor() {
    const route = inject(ActivatedRoute);
    const idOf = () => route.snapshot.paramMap.get('id') ?? '';
    // Scanning a ticket whose page is already open doesn't change the URL, so the scan itself has to reopen the coupon.
    const scans = toObservable(this.scannedTicket).pipe(
      skip(1),
      filter((uuid) => uuid === idOf()),
    );
    merge(route.paramMap, scans)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.opened.open(idOf(), idOf() === this.scannedTicket()));
    inject(SettingsService)
      .getSettings()
      .then(
        ({ terminal }) => this.settingsCashoutTypes.set(terminal?.cashoutTypes ?? []),
        () => undefined,
      );
    inject(MyBetsFiltersService).hide();
    refreshPeriodically(() => this.opened.refresh());

    const bottomMenu = inject(MobileMenuBottomService);
    bottomMenu.setBlockBottomMenu(true);
    inject(DestroyRef).onDestroy(() => bottomMenu.setBlockBottomMenu(false));
  }
}
