import {
  type AfterViewInit,
  Component,
  DestroyRef,
  type ElementRef,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { environment } from '../../../environments/environment';
import { MobileGuardService } from '../../../core/device/mobile-guard.service';
import { UserMediaService } from '../../../core/device/user-media.service';
import { ExternalCommunication } from '../../../core/page/external-communication';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { isWebPage } from '../../../core/page/web-address';
import { GetInfoStatus } from '../../../records/account.enums';
import type { ExternalMessage } from '../../../records/external-message.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { LoginService } from '../../../session/login.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { playerAtTerminal } from '../../../session/person-here';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { OPERATION_FAILED, serverMessage } from '../../../ui/forms/server-messages';
import { SafeUrlPipe } from '../../../ui/pipes/safe-url.pipe';
import { GuestFrameDirective } from '../../../ui/views/guest-frame.directive';
import { LoginRedirectService } from '../login-redirect.service';

const SNACK_DURATION = 8000;
const INACTIVE =
  'Twoje konto jest nieaktywne. Twoja wpłata została anulowana a środki zwrócone na Twój portfel cashvio. ' +
  'Proszę skontaktuj się z Działem Obsługi Klienta.';
const BONUS_NOTICE =
  'Aby skorzystać z bonusu od depozytu należy go dokonać po zalogowaniu na konto i wybraniu zakładki "Płatności", ' +
  'a następnie przycisku Wpłata - CASHVIO i kliknięciu w baner z bonusem.';

/**
 * Shows the cash provider's page in an iframe. When the player has finished there, the page posts a message, and the
 * app uses that message to log him in.
 */
@Component({
  selector: 'cashvio-login',
  imports: [GuestFrameDirective, ModalComponent, SafeUrlPipe],
  templateUrl: './cashvio-login.component.html',
  styleUrl: './cashvio-login.component.css',
})
export class CashvioLoginComponent extends ExternalCommunication implements AfterViewInit {
  protected readonly authorizationService = inject(AuthorizationService);
  private readonly loginService = inject(LoginService);
  private readonly loginRedirect = inject(LoginRedirectService);
  protected readonly navigationService = inject(NavigationService);
  protected readonly destroyRef = inject(DestroyRef);
  protected readonly snackbarService = inject(SnackbarService);
  private readonly isMobileApp = inject(MobileGuardService).isMobileApp;
  private readonly userMediaService = inject(UserMediaService);

  protected override acceptedOrigin = URL.parse(environment.gatewaysUrl.cashvioApi)?.origin ?? '';
  protected readonly tryToLogInAfterSuccess: boolean = true;
  private readonly account = playerAtTerminal();
  /**
   * `CashvioDepositComponent` inherits this heading. At a terminal, the deposit dialog's heading names the account that
   * receives the money, because the previous player may still be logged in.
   */
  protected readonly heading = computed(() =>
    this.account() && !this.tryToLogInAfterSuccess ? `Cashvio: wpłata na konto ${this.account()}` : 'Cashvio',
  );
  protected readonly cashvioData = signal<{ iframe_src: string } | null>(null);
  protected readonly inactive = INACTIVE;
  protected readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly errorModal = viewChild.required<ModalComponent>('errorModal');
  private readonly frame = viewChild<ElementRef<HTMLIFrameElement>>('frame');
  private readonly bonusNotice = new AbortController();

  constructor() {
    super();
    this.destroyRef.onDestroy(() => {
      this.removeListener();
      this.bonusNotice.abort();
      this.loginRedirect.keep(undefined);
    });
  }

  ngAfterViewInit(): void {
    this.openProvider();
  }

  override listenerFunction(event: MessageEvent): void {
    if (event.source === this.frame()?.nativeElement.contentWindow) super.listenerFunction(event);
  }

  /**
   * Converts a message from the cash provider's page, such as `{ event: "USER_LEFT_SESSION", … }`. `event` becomes
   * `action`, and the whole object becomes `data`.
   */
  override parseRecivedMessage(text: unknown): Partial<ExternalMessage> {
    try {
      const data = JSON.parse(String(text)) as { event?: unknown } | null;
      return typeof data?.event === 'string' ? { action: toTitleCase(data.event), data } : {};
    } catch {
      return {};
    }
  }

  externalUserLeftSession(message: object): void {
    // The provider's page may send this message several times, but only the first one counts.
    this.removeListener();
    this.bonusNotice.abort();
    if (this.tryToLogInAfterSuccess) return void this.logIn(message);
    this.authorizationService.intervalBalanceRequest();
    this.closeModal();
  }
  externalUserRedirected(message: object): void {
    this.externalUserLeftSession(message);
  }
  externalSessionSucceeded(message: object): void {
    this.externalUserLeftSession(message);
  }

  closeModal(): void {
    this.removeListener();
    this.bonusNotice.abort();
    if (!this.destroyRef.destroyed) void this.modal().close();
  }

  protected openProvider(): void {
    this.snackbarService.show({ content: BONUS_NOTICE, until: this.bonusNotice.signal });
    this.authorizationService
      .getCashvioPaymentData(this.navigationService.getNavigationData<string>())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: async (data) => {
          if (this.isMobileApp) await this.askForCamera();
          this.showProvider(data?.iframe_src);
        },
        error: (error: unknown) => this.fail(error),
      });
  }

  protected showProvider(address: unknown): void {
    if (isWebPage(address)) this.cashvioData.set({ iframe_src: address });
    else this.fail(undefined);
  }

  protected fail(error: unknown): void {
    this.closeModal();
    this.snackbarService.show({ content: serverMessage(error) ?? OPERATION_FAILED, duration: SNACK_DURATION });
  }

  private async logIn(message: object): Promise<void> {
    this.cashvioData.set(null);
    const result = await this.loginService.cashvioLogIn(message, this.modal().whileShown);
    if (!result) return;
    if (result.state !== 'done') this.fail(result.state === 'refused' ? result.refusal : undefined);
    else if (result.answer === GetInfoStatus.INACTIVE) this.errorModal().show();
    else {
      this.loginRedirect.follow();
      this.closeModal();
    }
  }

  /**
   * Requests permission to use the camera, which the provider's page needs. The stream is stopped at once, so that the
   * page can open the camera itself.
   */
  private async askForCamera(): Promise<void> {
    const stream = await this.userMediaService.getStream({ video: true }).catch(() => undefined);
    stream?.getTracks().forEach((track) => track.stop());
  }
}

/** Turns "USER_LEFT_SESSION" into "UserLeftSession". */
const toTitleCase = (event: string): string =>
  event
    .split('_')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join('');
