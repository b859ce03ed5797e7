import { Service, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../environments/environment';
import { AnonymousBetService } from '../../betting/betslip/services/e-betslip/anonymous-bet.service';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { MainSiteContainerService } from '../../core/page/main-site-container.service';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';
import { AuthorizationService } from '../../session/authorization.service';
import { MyBetsService } from '../../betting/my-bets/my-bets.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { TerminalBlockService } from '../terminal-block/terminal-block.service';
import { QrcodeType, isPathSegment, readCode } from './scanned-code';

export interface CodeError {
  name: string;
  message: string;
}

const WRONG_CODE: CodeError = { name: 'WrongCode', message: '' };
const NO_PAPER: CodeError = { name: 'NoPaper', message: 'Terminal teraz nie drukuje. Poproś pracownika o pomoc.' };
/** Milliseconds before a code that stays in front of the camera is checked again. */
const RECHECK_DELAY = 2000;

/** Recognises a scanned or typed code, and opens the matching page or dialog. */
@Service()
export class QrcodeTypeRecognitionService {
  /** Why the last checked code was refused. Null if it wasn't. */
  readonly error = signal<CodeError | null>(null);

  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogOutletService);
  private readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly myBetsService = inject(MyBetsService);
  private readonly anonymousBetService = inject(AnonymousBetService);
  private readonly receipts = inject(CouponService);
  private readonly toggleService = inject(ToggleService);
  private readonly hideColumns = inject(MainSiteContainerService).hideColumns;
  private readonly terminalBlock = inject(TerminalBlockService);

  private last?: { text: string; endedAt: number };

  constructor() {
    this.terminalBlock.releaseRefused.subscribe(() => this.error.set(WRONG_CODE));
  }

  /**
   * Whether this code is being checked or has just been checked. The camera reports a code repeatedly while it is
   * visible.
   */
  hasJustChecked(text: string): boolean {
    return this.last?.text === text && Date.now() - this.last.endedAt < RECHECK_DELAY;
  }

  async checkQrcodeType(text: string): Promise<void> {
    const check = (this.last = { text, endedAt: Infinity });
    try {
      await this.check(text);
    } finally {
      check.endedAt = Date.now();
    }
  }

  private async check(text: string): Promise<void> {
    this.error.set(null);
    const { type, code } = readCode(text);
    if (this.terminalBlock.isOn && type !== QrcodeType.loginMerchant) {
      this.error.set(WRONG_CODE);
      return;
    }
    switch (type) {
      case QrcodeType.bet:
        return this.openBet(code);
      case QrcodeType.previewBet:
        return this.loadCoupon(code);
      case QrcodeType.loginMerchant:
        return void this.navigationService.navigateToQrcodeLoginModal(code);
      case QrcodeType.cashvio:
        // Refuses vouchers while there is no paper. The terminal then neither sells bets nor pays out, so the voucher's
        // money would be stuck in the terminal's credit.
        if (this.authorizationService.isLoggedInAsTerminal() && this.receipts.blocksSales())
          return this.error.set(NO_PAPER);
        return this.isCashvioOpen ? undefined : void this.navigationService.navigateToCashvioDeposit(code);
      case QrcodeType.loginCashvio:
        return this.isCashvioOpen ? undefined : void this.navigationService.navigateToCashvio(code);
      case QrcodeType.previewTicket:
        return this.openTicket(code);
    }
  }

  private async loadCoupon(code: string): Promise<void> {
    const result = await this.anonymousBetService.handleAnonymousBet(code);
    if (result === 'loaded') {
      await this.dialogs.close();
      // A docked betslip is always visible, except on full-width pages. To show the betslip, the app leaves such a
      // page.
      if (this.toggleService.isDocked && this.hideColumns.value) void this.dialogs.changePage('/');
      else this.toggleService.toggle(true);
    } else if (result === 'unknown') this.error.set({ name: 'WrongBetCouponCode', message: '' });
    else if (result === 'unreachable') this.error.set({ name: 'Failed', message: CONNECTION_PROBLEM });
  }

  private async openBet(code: string): Promise<void> {
    if (!isPathSegment(code)) {
      this.error.set({ name: 'WrongBetCouponCode', message: '' });
      return;
    }
    try {
      const { id, uuid = code } = await firstValueFrom(this.myBetsService.getDataByUuid(code));
      if (id) {
        this.myBetsService.scannedTicket.set(uuid);
        this.myBetsService.scannedAt = Date.now();
        void this.navigationService.navigateToBetDetails(uuid, true);
      } else this.error.set({ name: 'WrongBetCouponCode', message: '' });
    } catch (error) {
      this.error.set({ name: 'Failed', message: lookupMessage(error) });
    }
  }

  /**
   * Opens the dialog for a provisional ticket, which is worth nothing until a cashier has confirmed the bet. Such
   * tickets exist only where cashiers confirm every bet.
   */
  private openTicket(uuid: string): void {
    if (!environment.merchant.couponMerchantConfirmation.enabled) return;
    const queryParams = this.authorizationService.isLoggedInAsMerchant() ? { uuid } : {};
    void this.dialogs.open('preview-ticket-modal', { queryParams });
  }

  /**
   * Whether the cash provider's dialog is already open. The camera reports a code repeatedly, but the dialog must open
   * only once.
   */
  private get isCashvioOpen(): boolean {
    return this.router.routerState.root.children.some(({ snapshot }) => snapshot.data['cashvioLoginModal']);
  }
}

export function lookupMessage(error: unknown): string {
  const { error: answer } = error as { error?: { message?: string; detail?: string } | null };
  return answer?.message ?? answer?.detail ?? CONNECTION_PROBLEM;
}
