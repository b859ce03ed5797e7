import { Service, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../environments/environment';
import { AnonymousBetService } from '../../betting/betslip/services/e-betslip/anonymous-bet.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';
import { MyBetsService } from '../../betting/my-bets/my-bets.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { QrcodeType, readCode } from './scanned-code';

export interface CodeError {
  name: string;
  message: string;
}

/** Leads every code that is read or typed to its place. */
@Service()
export class QrcodeTypeRecognitionService {
  /** Of the last code that was checked. */
  readonly error = signal<CodeError | null>(null);

  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogOutletService);
  private readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly myBetsService = inject(MyBetsService);
  private readonly anonymousBetService = inject(AnonymousBetService);

  async checkQrcodeType(text: string): Promise<void> {
    this.error.set(null);
    const { type, code } = readCode(text);
    switch (type) {
      case QrcodeType.bet:
        return this.openBet(code);
      case QrcodeType.previewBet:
        await this.dialogs.close();
        return this.anonymousBetService.handleAnonymousBet(code);
      case QrcodeType.loginMerchant:
        return void this.navigationService.navigateToQrcodeLoginModal(code);
      case QrcodeType.cashvio:
        return this.isCashvioOpen ? undefined : void this.navigationService.navigateToCashvioDeposit(code);
      case QrcodeType.loginCashvio:
        return this.isCashvioOpen ? undefined : void this.navigationService.navigateToCashvio(code);
      case QrcodeType.previewTicket:
        return this.openTicket(code);
    }
  }

  private async openBet(uuid: string): Promise<void> {
    try {
      const { id } = await firstValueFrom(this.myBetsService.getDataByUuid(uuid));
      if (id) void this.navigationService.navigateToBetDetails(uuid, true);
      else this.error.set({ name: 'WrongBetCouponCode', message: '' });
    } catch (error) {
      const { error: answer, message } = error as { error?: { message?: string }; message: string };
      this.error.set({ name: 'Failed', message: answer?.message ?? message });
    }
  }

  /** Tickets are looked at where the installation prints them for cashiers. */
  private openTicket(uuid: string): void {
    if (!environment.merchant.couponMerchantConfirmation.enabled) return;
    const queryParams = this.authorizationService.isLoggedInAsMerchant() ? { uuid } : {};
    void this.dialogs.open('preview-ticket-modal', { queryParams });
  }

  /** The reader reports a code as long as it is held in front of it. */
  private get isCashvioOpen(): boolean {
    return this.router.routerState.root.children.some(({ snapshot }) => snapshot.data['cashvioLoginModal']);
  }
}
