import { Service } from '@angular/core';
import { BehaviorSubject, type Observable, ReplaySubject } from 'rxjs';
import type { UserType } from '../../shared/enums/account.enums';
import type {
  BalanceInfo,
  ConfirmLimit,
  LoginAnswer,
  RealityCheckData,
  SignedId,
  TerminalAuthResponse,
  UserApiError,
  UserInfo,
} from '../../shared/models/session.model';
import { notBuilt } from '../not-built';

/**
 * The one holder of the session: who is logged in, as what, and the money shown. `TerminalAuthorizationService` and
 * `MobileAppAuthorizationService` replace single steps of it.
 */
@Service()
export class AuthorizationService {
  /** Unset counts as logged out. Equal values are repeated on purpose: each restarts the polls. */
  readonly isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  userType: UserType | null = null;
  username?: string;
  sessionId?: string;
  readonly infoResponseSubject$ = new BehaviorSubject<UserInfo | undefined>(undefined);
  readonly infoErrorResponseSubject$ = new BehaviorSubject<unknown>(undefined);
  readonly userCountrySubject$ = new BehaviorSubject<string | null | undefined>(undefined);
  readonly lastLoginAt$ = new BehaviorSubject<string | undefined>(undefined);
  readonly balanceSource = new ReplaySubject<BalanceInfo | null>(1);
  readonly balance = new BehaviorSubject<number | null | undefined>(undefined);
  readonly bonusBalance = new BehaviorSubject<number | undefined>(undefined);
  readonly bonusPart = new BehaviorSubject<number | undefined>(undefined);
  readonly bonusRealPart = new BehaviorSubject<number | undefined>(undefined);
  readonly currency = new BehaviorSubject<string | undefined>(undefined);
  readonly points = new BehaviorSubject<number | undefined>(undefined);
  lastBalanceValue?: number;
  readonly confirmLimits = new BehaviorSubject<ConfirmLimit[] | undefined>(undefined);
  newTermsAccepted = false;
  termsVersion?: string;
  readonly terminalAuthResponse$ = new BehaviorSubject<TerminalAuthResponse | undefined>(undefined);
  readonly terminalAuthErrorResponse$ = new BehaviorSubject<UserApiError | undefined>(undefined);
  /** Status of the last login answer: the login dialogs decide by it what is kept. */
  lastLoginStatus?: LoginAnswer['status'];

  isLoggedInAsPlayer(): boolean {
    return notBuilt();
  }
  isLoggedInAsMerchant(): boolean {
    return notBuilt();
  }
  isLoggedInAsTerminal(): boolean {
    return notBuilt();
  }
  getUserCountry(): Observable<string | null | undefined> {
    return this.userCountrySubject$.asObservable();
  }
  emitLoginChange(isLoggedIn: boolean): void {
    notBuilt(isLoggedIn);
  }
  checkNewTermsHasBeenAccepted(): boolean {
    return notBuilt();
  }
  setNewTermsAsAccepted(): void {
    notBuilt();
  }
  disableNewTermsModal(): void {
    notBuilt();
  }
  enableNewTermsModal(): void {
    notBuilt();
  }
  setUpPinAfterLogin(): void {
    notBuilt();
  }
  validatePin(text: string): boolean {
    return notBuilt(text);
  }
  getRealityCheckData(): RealityCheckData | undefined {
    return notBuilt();
  }
  /** True only for a finished login; an error answer passes to the caller. */
  logIn(login: string, password: string): Observable<boolean> {
    return notBuilt(login, password);
  }
  sendAuthorizationToken(code: string): Observable<boolean> {
    return notBuilt(code);
  }
  logOut(): Observable<unknown> {
    return notBuilt();
  }
  logoutWithoutHttp(): void {
    notBuilt();
  }
  refreshSession(force = false): void {
    notBuilt(force);
  }
  getInfo(): Observable<UserInfo> {
    return notBuilt();
  }
  getBalance(): Promise<BalanceInfo> {
    return notBuilt();
  }
  intervalBalanceRequest(): void {
    notBuilt();
  }
  generateSignedId(userData: string, id: string, pemPrivateKey: string): Promise<SignedId> {
    return notBuilt(userData, id, pemPrivateKey);
  }
  mapNewTerminal(name: string | null, publicKey: string | null): Observable<{ name: string } | null> {
    return notBuilt(name, publicKey);
  }
}
