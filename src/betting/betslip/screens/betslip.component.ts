import { Component, DOCUMENT, DestroyRef, type ElementRef, computed, effect, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import {
  EMPTY,
  combineLatest,
  distinctUntilChanged,
  filter,
  map,
  merge,
  skip,
  startWith,
  switchMap,
  take,
  timer,
} from 'rxjs';
import { AppVersionService } from '../../../core/app-version/app-version.service';
import { BetslipMobileErrorsSnackbarComponent } from '../errors/betslip-mobile-errors-snackbar.component';
import { withoutDialog } from '../../../core/dialogs/dialog-address';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { onAppResume } from '../../../core/live/on-app-resume';
import { VisibilityService } from '../../../core/live/visibility.service';
import { ConnectionNoticeComponent } from '../../../offer/odds/connection-notice.component';
import { PickedSelections } from '../../../offer/odds/picked-selections';
import { ModalService } from '../../../ui/dialogs/modal.service';
import { ProcessingModalComponent } from '../../../ui/dialogs/processing-modal.component';
import { Type } from '../../../records/betslip.enums';
import { MobileGuardService } from '../../../core/device/mobile-guard.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { PreloaderComponent } from '../../../ui/views/preloader.component';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';
import { KeyboardType, VirtualKeyboardService } from '../../../ui/virtual-keyboard/virtual-keyboard.service';
import { CouponComponent } from '../../receipts/betslip-receipts.component';
import { CashOuts } from '../../my-bets/cash-outs.service';
import { PayoutDialogComponent } from '../../my-bets/payout/payout-dialog.component';
import { BetsService } from '../services/bets/bets.service';
import { BetslipService } from '../services/bets/betslip.service';
import { EBetslipService } from '../services/e-betslip/e-betslip.service';
import { BetslipSettingsService } from '../services/money/betslip-settings.service';
import { PlaceBetService } from '../services/placing/place-bet.service';
import { BetPlacements } from '../services/placing/bet-placements.service';
import { TypeService } from '../services/types/type.service';
import { UserService } from '../services/user.service';
import { ToggleService } from '../toggle.service';
import { BetslipBetTypesNavComponent } from './betslip-bet-types-nav.component';
import { BetslipTypeCombiComponent } from './combi/betslip-type-combi.component';
import { AnonymousBetModalComponent } from './e-betslip/anonymous-bet-modal.component';
import { EBetslipErrorComponent } from './e-betslip/e-betslip-error.component';
import { EBetslipSuccessComponent } from './e-betslip/e-betslip-success.component';
import { BetslipEBetslipComponent } from './placing/betslip-e-betslip.component';
import { BetslipPlaceBetButtonComponent } from './placing/betslip-place-bet-button.component';
import { PlaceBetConfirmComponent } from './placing/place-bet-confirm.component';
import { PlaceBetErrorComponent } from '../errors/place-bet-error.component';
import { PlaceBetSuccessComponent } from './placing/place-bet-success.component';
import { layOverPage } from './over-page';
import { onBack } from './placing/on-back';
import { BetslipTypeSingleComponent } from './single/betslip-type-single.component';
import { KeypadComponent } from './stakes/keypad.component';
import { BetslipTypeSystemComponent } from './system/betslip-type-system.component';

/** A bet's result counts as read after it has been visible for this many milliseconds. */
const READING_TIME = 5_000;

/** The betslip panel, and the dialogs about placing a bet. */
@Component({
  selector: 'betslip',
  imports: [
    AnonymousBetModalComponent,
    BetslipBetTypesNavComponent,
    BetslipEBetslipComponent,
    BetslipMobileErrorsSnackbarComponent,
    BetslipPlaceBetButtonComponent,
    BetslipTypeCombiComponent,
    BetslipTypeSingleComponent,
    BetslipTypeSystemComponent,
    ConnectionNoticeComponent,
    CouponComponent,
    EBetslipErrorComponent,
    EBetslipSuccessComponent,
    KeypadComponent,
    PayoutDialogComponent,
    PlaceBetConfirmComponent,
    PlaceBetErrorComponent,
    PlaceBetSuccessComponent,
    PreloaderComponent,
    ProcessingModalComponent,
    TapOnceDirective,
  ],
  templateUrl: './betslip.component.html',
  styleUrl: './betslip.component.css',
  host: { '(document:keydown.escape)': 'onEscape($event)' },
})
export class BetslipComponent {
  protected readonly betsService = inject(BetsService);
  protected readonly typeService = inject(TypeService);
  protected readonly settingsService = inject(BetslipSettingsService);
  protected readonly placeBetService = inject(PlaceBetService);
  protected readonly eBetslipService = inject(EBetslipService);
  protected readonly toggleService = inject(ToggleService);
  private readonly betslipService = inject(BetslipService);
  private readonly userService = inject(UserService);
  private readonly navigationService = inject(NavigationService);
  private readonly placements = inject(BetPlacements);
  private readonly keyboard = inject(VirtualKeyboardService);
  private readonly dialogs = inject(ModalService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly picked = toSignal(inject(PickedSelections).ids, { requireSync: true });
  protected readonly appBlocked = toSignal(inject(AppVersionService).blockApp, { requireSync: true });

  protected readonly Type = Type;
  protected readonly isShown = computed(() => this.toggleService.betslipActive && !this.appBlocked());
  protected readonly isKeypadShown = computed(
    () => this.keyboard.currentKeyboardType() === KeyboardType.Keypad && this.keyboard.isTargetLocal,
  );
  /** While picked bets are being loaded, the betslip is still empty and shows a loading indicator. */
  protected readonly hasPickedBets = computed(() => this.picked().size > 0);

  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');

  constructor() {
    // Nothing here uses this service, but it must exist: after a restart, it looks up the missing results of early
    // cash-outs.
    inject(CashOuts);
    this.followPanel();
    layOverPage(this.panel, () => this.isShown() && !this.toggleService.isDocked);
    this.shieldLayers();
    this.followReading();
    this.awaitSale();
    onAppResume(() => void this.typeService.validateSelections());
  }

  protected onEscape(event: Event): void {
    if (event.defaultPrevented || !this.isShown() || this.dialogs.shown().length) return;
    if (this.isKeypadShown()) this.keyboard.close();
    else this.toggleService.toggle(false);
  }

  toggleSettings(): void {
    if (this.userService.logged()) {
      this.betslipService.toggleMobileOptionsSubject.next();
      return;
    }
    void this.navigationService.navigateToLogin();
    this.userService.userLoggedChanged
      .pipe(filter(Boolean), take(1), takeUntilDestroyed(this.destroyRef))
      .subscribe(() => this.betslipService.toggleMobileOptionsSubject.next());
  }

  /**
   * After `READING_TIME`, the message that a bet was accepted or refused counts as read, so that it doesn't appear
   * again after a restart.
   */
  private followReading(): void {
    const shown = computed(() => (this.appBlocked() ? undefined : this.placements.current()));
    combineLatest([toObservable(shown), inject(VisibilityService).isAppActive()])
      .pipe(
        switchMap(([placement, isVisible]) =>
          placement?.result && !placement.isRead && isVisible ? timer(READING_TIME).pipe(map(() => placement)) : EMPTY,
        ),
        takeUntilDestroyed(),
      )
      .subscribe((placement) => this.placements.markRead(placement));
  }

  /**
   * Disables the back button while a cashier's sale is being processed. The cashier must stay on the betslip, because
   * he can't sell another bet until the result is known.
   */
  private awaitSale(): void {
    onBack(
      () => this.placeBetService.showProcessingModal() && this.placements.current()?.soldBy === 'cashier',
      () => undefined,
    );
  }

  /**
   * Blocks taps for a moment when a dialog or button appears. Otherwise, the second tap of a double tap could press it.
   */
  private shieldLayers(): void {
    const tapShield = inject(TapShieldService);
    const layers = computed(() =>
      [
        this.placeBetService.showConfirmOrCancelButtons() && 'decision',
        this.placeBetService.showProcessingModal() && 'placing',
        this.placements.result()?.state,
        this.eBetslipService.showProcessingModal() && 'storing',
        this.eBetslipService.result()?.state,
      ]
        .filter(Boolean)
        .join(),
    );
    let before = '';
    effect(() => {
      if (layers() !== before) tapShield.raise();
      before = layers();
    });
  }

  private followPanel(): void {
    const { classList } = inject(DOCUMENT).body;
    effect(() => classList.toggle('betslip-opened', this.toggleService.betslipActive));
    const isMobile = inject(MobileGuardService).isMobile;
    const router = inject(Router);
    const pageOf = (url: string) => withoutDialog(router.parseUrl(url), {}).toString();
    merge(
      this.betsService.removeBetSubject.pipe(filter(() => isMobile && this.betsService.getNumberOfBets() === 0)),
      // The panel covers the page, so it closes when the player opens another page.
      router.events.pipe(
        filter((event) => event instanceof NavigationEnd),
        map(({ urlAfterRedirects }) => pageOf(urlAfterRedirects)),
        startWith(pageOf(router.url)),
        distinctUntilChanged(),
        skip(1),
      ),
    )
      .pipe(
        filter(() => this.toggleService.betslipActive),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.toggleService.toggle(false));
  }
}
