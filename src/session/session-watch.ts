import type { HttpErrorResponse } from '@angular/common/http';
import { Injector, inject } from '@angular/core';
import { NavigationEnd, Router, UrlSerializer } from '@angular/router';
import {
  type BehaviorSubject,
  type Observable,
  Subscription,
  distinctUntilChanged,
  filter,
  first,
  interval,
  map,
  retry,
  skip,
  startWith,
  switchMap,
  takeUntil,
} from 'rxjs';
import { GetInfoStatus } from '../records/account.enums';
import type { UserInfo } from '../records/session.model';
import { AppTypeService } from '../core/device/app-type.service';
import { pageOf } from '../core/dialogs/dialog-address';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { VisibilityService } from '../core/live/visibility.service';
import { WebsocketService } from '../core/live/websocket.service';
import { CommonModalService } from '../core/messages/common-modal.service';
import { SnackbarService } from '../core/messages/snackbar.service';
import { HttpUserManagerService } from '../core/requests/http-user-manager.service';
import { backoff } from '../core/requests/backoff';
import { userApiUrls } from '../core/requests/user-api-urls';
import { SettingsService } from '../core/sportsbook/settings.service';
import { isSelfService } from './cashier-station';
import { loginDialog } from './navigation/login-dialog';
import { EarlyCashoutSource } from './ports';
import { SharedLogin } from './shared-login.service';

const LOGGED_OUT = 'Twoja sesja wygasła. Zaloguj się ponownie, gdy skończysz.';
const EARLY_CASHOUT_INTERVAL = 30_000;

interface WatchedSession {
  readonly isLoggedIn: BehaviorSubject<boolean | undefined>;
  readonly infoErrorResponseSubject$: BehaviorSubject<unknown>;
  isLoggedInAsPlayer(): boolean;
  isLoggedInAsMerchant(): boolean;
  getInfo(): Observable<UserInfo>;
  handleLogout(): void;
}

/**
 * Keeps the app's session in step with the server's. If the server has ended the session, the app shows the user as
 * logged out.
 */
export class SessionWatch {
  private readonly httpUserManagerService = inject(HttpUserManagerService);
  private readonly websocketService = inject(WebsocketService);
  private readonly commonModalService = inject(CommonModalService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly settings = inject(SettingsService);
  private readonly sharedLogin = inject(SharedLogin);
  private readonly snackbar = inject(SnackbarService);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  private readonly appTypeService = inject(AppTypeService);
  /**
   * Injects the features in `ports.ts` only when they are used. They need the session themselves, so injecting them
   * here would be circular.
   */
  private readonly injector = inject(Injector);

  private readonly hasReturned = inject(VisibilityService).isAppActive().pipe(skip(1), filter(Boolean));
  private infoRead = Subscription.EMPTY;
  private sessionCheck = Subscription.EMPTY;
  private sessionId?: string;

  constructor(private readonly session: WatchedSession) {}

  /**
   * Reads the user info, and retries until the server responds. Without the user info nobody can log in or be shown as
   * logged in.
   */
  refreshSession(): void {
    this.infoRead.unsubscribe();
    this.infoRead = this.session
      .getInfo()
      .pipe(
        retry({
          delay: (error: HttpErrorResponse, attempt) => {
            this.session.infoErrorResponseSubject$.next(error.error);
            return backoff(attempt, this.websocketService.opened$, this.hasReturned);
          },
        }),
      )
      .subscribe();
  }

  /**
   * Asks the server whether the session still exists. Only an explicit "no" ends the session in the app. If the
   * connection is lost, the next check decides.
   */
  handleCheckSession(): void {
    if (!this.sessionCheck.closed) return;
    const nextLoginState = this.session.isLoggedIn.pipe(skip(1));
    this.sessionCheck = this.httpUserManagerService
      .get(userApiUrls.checkSessionUrl, { loadingBar: false })
      .pipe(takeUntil(nextLoginState))
      .subscribe({
        error: ({ status, error }: HttpErrorResponse) => {
          const said = error as { status?: string; error_message?: string } | null;
          if (said?.status === GetInfoStatus.LOGOUT) this.endSession(said.error_message);
          else if (said?.status === GetInfoStatus.NOT_LOGGED) this.endSession();
          // A 401 or 403 may come from a gateway, so it doesn't prove that the session has ended. The user info shows
          // whether it has.
          else if (status === 401 || status === 403) this.session.getInfo().subscribe({ error: () => undefined });
        },
      });
  }

  /**
   * Reads the user info when another page opens. Closing a dialog must not trigger this, because the new user info
   * could open the same dialog again.
   */
  refreshSessionWhileNavigate(): void {
    this.session.isLoggedIn
      .pipe(
        first(Boolean),
        switchMap(() => this.router.events),
        filter((event) => event instanceof NavigationEnd),
        map(({ urlAfterRedirects }) => pageOf(this.serializer, urlAfterRedirects)),
        distinctUntilChanged(),
      )
      .subscribe(() => this.refreshSession());
  }

  initEarlyCashoutCounterInterval(): void {
    interval(EARLY_CASHOUT_INTERVAL)
      .pipe(
        startWith(0),
        filter(() => !!this.session.isLoggedIn.value),
      )
      .subscribe(() => this.readEarlyCashoutCount());
  }

  readEarlyCashoutCount(): void {
    this.injector
      .get(EarlyCashoutSource)
      .earlyCashoutInfo()
      .subscribe({ error: () => undefined });
  }

  followSessionChannel({ session, status }: UserInfo): void {
    if (session === this.sessionId) return;
    this.leaveSessionChannel();
    if (status !== GetInfoStatus.LOGGED) return;
    this.sessionId = session;
    this.websocketService.subscribe('user', session);
  }

  leaveSessionChannel(): void {
    if (this.sessionId) this.websocketService.unsubscribe('user', this.sessionId);
    this.sessionId = undefined;
  }

  /** Shows the user as logged out after the server has ended the session. */
  endSession(reason?: string): void {
    const wasLoggedIn = this.session.isLoggedIn.value;
    const isPerson = this.session.isLoggedInAsPlayer() || this.session.isLoggedInAsMerchant();
    // If `isInDoubt` is true, a login or logout may have ended the session, perhaps in another tab. If `isInDoubt` is
    // false, the session has expired, and the user is asked to log in again.
    const hasExpired = isPerson && !this.sharedLogin.isInDoubt;
    this.session.handleLogout();
    // Tells the user only once why the server has logged him out, although the server repeats the reason at every later
    // check.
    if (reason && wasLoggedIn) this.commonModalService.error({ message: reason }, true);
    else if (hasExpired) this.offerLogin();
  }

  /**
   * Opens the login dialog with a note that the session has expired. Self-service terminals don't need it: they log
   * themselves in again.
   */
  private offerLogin(): void {
    if (isSelfService(this.settings)) return;
    // The login dialog would replace the registration form that a cashier is filling in for a customer. So only a
    // notice is shown.
    if (this.dialogs.current?.startsWith('register')) return this.snackbar.show({ content: LOGGED_OUT });
    void this.dialogs.open(loginDialog(this.appTypeService), { queryParams: { autoLoggedOut: true } });
  }
}
