import { DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { RegistrationType } from '../../environments/registrations.enums';
import { AppTypeService } from '../../core/device/app-type.service';
import { DIALOG_OUTLET } from '../../core/dialogs/dialog-address';
import { type DialogOptions, DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { AuthorizationService } from '../authorization.service';
import { AppType } from '../../records/app.enums';
import { loginDialog } from './login-dialog';

const REGISTRATION_DIALOGS: Record<RegistrationType, string> = {
  OneStep: 'register',
  TwoSteps: 'register-two-steps',
  FiveSteps: 'register-five-steps',
};

const PAYMENT_MARKER = '#action:';
const PAYMENT_RESULTS: Partial<Record<string, string>> = {
  'payment.message:fail': 'fail',
  'payment.message:ok': 'success',
  'payment.message:abort': 'abort',
};

/**
 * Navigations that several features share. Each returns whether it succeeded. Pages are opened with `navigateByUrl`,
 * because `navigate` would keep an open dialog.
 */
@Service()
export class NavigationService {
  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogOutletService);
  private readonly appTypeService = inject(AppTypeService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly snackbarService = inject(SnackbarService);
  private data: unknown;

  constructor() {
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        // Going back to a payment's return address must not show the payment's result again.
        filter(() => this.router.currentNavigation()?.trigger !== 'popstate'),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe((event) => void this.detectRedirection(event.urlAfterRedirects || event.url));
    // The app's first page may have opened before this service was created, so its address is checked here.
    if (this.router.navigated) void this.detectRedirection(this.router.url);
  }

  navigateToLogin(options?: DialogOptions): Promise<boolean> {
    return this.dialogs.open(loginDialog(this.appTypeService), options);
  }
  navigateToRegister(type: RegistrationType = RegistrationType.OneStep): Promise<boolean> {
    return this.dialogs.open(REGISTRATION_DIALOGS[type]);
  }
  navigateToRemindPassword(): Promise<boolean> {
    return this.dialogs.open('remind-password');
  }
  /**
   * Opens the cash provider's dialog. If a terminal's own account has reached its balance limit, a notice is shown
   * instead, and undefined is returned.
   */
  navigateToCashvio(data?: unknown): Promise<boolean> | undefined {
    const limit = environment.terminal.balanceLimit;
    const balance = this.authorizationService.balance.value ?? 0;
    if (limit && balance >= limit && this.authorizationService.isLoggedInAsTerminal()) {
      this.snackbarService.show({ content: SnackContentEnum.CASHVIO_DISABLED });
      return undefined;
    }
    this.setNavigationData(data);
    return this.dialogs.open('cashvio');
  }
  navigateToCashvioDeposit(data?: unknown): Promise<boolean> {
    this.setNavigationData(data);
    return this.dialogs.open('cashvio-payment');
  }
  navigateToQrcodeLoginModal(data: unknown): Promise<boolean> {
    this.setNavigationData(data);
    return this.dialogs.open('qrcode-login-modal');
  }
  navigateToAcceptNewTerms(redirect = ''): Promise<boolean> {
    return this.dialogs.open('accept-new-terms', { queryParams: { redirect } });
  }
  blockTerminal(): Promise<boolean> {
    return this.dialogs.open('block-terminal');
  }
  unblockTerminal(): Promise<boolean> {
    return this.dialogs.close();
  }
  navigateToClosedModal(): Promise<boolean> {
    return this.dialogs.close();
  }

  navigateToHome(): Promise<boolean> {
    return this.router.navigateByUrl('/');
  }
  navigateTo404(): Promise<boolean> {
    // The "404" page replaces the history entry of the page that wasn't found, unless that page has no entry.
    const hasEntry = !this.router.lastSuccessfulNavigation()?.extras.skipLocationChange;
    return this.router.navigateByUrl('/404', { replaceUrl: hasEntry });
  }
  navigateToBetDetails(id: string, redirectedFromScanner = false): Promise<boolean> {
    return this.router.navigateByUrl(`/en/bets/my-bets/${encodeURIComponent(id)}`, {
      skipLocationChange: redirectedFromScanner,
    });
  }
  navigateToPrematch(): Promise<boolean> {
    return this.router.navigateByUrl('/en/pre-matches');
  }
  navigateToLive(): Promise<boolean> {
    return this.router.navigateByUrl('/en/live/conference');
  }
  navigateToVirtual(): Promise<boolean> {
    return this.router.navigateByUrl('/en/virtual-sports');
  }
  navigateToTermsAndConditions(): Promise<boolean> {
    return this.router.navigateByUrl('/pl/regulamin/');
  }
  navigateToPrivacyPolicy(): Promise<boolean> {
    return this.router.navigateByUrl('/pl/polityka-prywatnosci/');
  }
  navigateToRegulationsAmendments(): Promise<boolean> {
    return this.router.navigateByUrl('/pl/zmiany-w-regulacjach/');
  }

  /** Stores a value for the dialog that opens next. The dialog reads it with `getNavigationData()`. */
  setNavigationData(data: unknown): void {
    this.data = data;
  }
  getNavigationData<T>(): T | undefined {
    const data = this.data as T | undefined;
    this.data = undefined;
    return data;
  }

  checkIfShowLoginModal(): boolean {
    return config.app !== AppType.terminal || environment.terminal.authorizationGuardModalLoginActive;
  }

  /**
   * Opens the payment's result dialog if `address` contains a result. A payment provider sends the player back to such
   * an address.
   */
  async detectRedirection(address: string): Promise<void> {
    const result = PAYMENT_RESULTS[address.split(PAYMENT_MARKER)[1]?.toLowerCase() ?? ''];
    if (!result) return;
    // The part after "#" is the payment's result. If this part stayed in the browser's history, the player could see
    // the result again after going back.
    await this.router.navigateByUrl(address.split('#')[0]!, { replaceUrl: true });
    void this.router.navigateByUrl(`/en/payments/(${DIALOG_OUTLET}:${result})`);
  }
}
