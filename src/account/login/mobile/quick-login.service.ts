import { Service, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { pairwise } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../core/device/local-storage.service';
import { MobileGuardService } from '../../../core/device/mobile-guard.service';
import { environment } from '../../../environments/environment';
import { AuthorizationService } from '../../../session/authorization.service';
import { isSameLogin } from '../../../session/shared-login.service';
import { PlayerSession } from '../../../session/player-session';

const STORE = LocalStorageNamespace.LOGIN_MOBILE;
const MOST_WRONG_PINS = 3;

export interface Account {
  readonly login: string;
  readonly password: string;
}
interface KeptAccount extends Account {
  readonly pin: string;
  readonly wrongPins?: number;
}

/**
 * Login, password and PIN of this phone's owner, in the device's credential storage. Wrong PINs are counted there, too:
 * closing the dialog or the app must not give new tries to somebody who has found the phone.
 */
@Service()
export class QuickLoginService {
  private readonly localStorageService = inject(LocalStorageService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly isLoggedIn = toSignal(this.authorizationService.isLoggedIn);
  /** The account with its PIN, as stored on the device; empty if there is no PIN. */
  private readonly kept = signal<Partial<KeptAccount>>(this.localStorageService.getLocalStorage(STORE));
  /** Login and password as just typed. They wait in memory for a PIN, and are never stored without one. */
  private readonly typed = signal<Account | undefined>(undefined);

  /**
   * Whether this device offers a PIN: terminals and browsers serve many people, only the phone's own app remembers one.
   */
  readonly isOffered = inject(MobileGuardService).isMobileApp && !environment.disablePinModal;
  /** A PIN can be chosen only by a player who is logged in and has just typed his password. */
  readonly canSetPin = computed(() => !!this.typed() && !!this.isLoggedIn());

  /** Login of the account that the PIN belongs to, or will belong to. */
  readonly login = computed(() => this.kept().login ?? this.typed()?.login ?? '');
  readonly pin = computed(() => this.kept().pin);
  readonly wrongPins = computed(() => this.kept().wrongPins ?? 0);

  constructor() {
    this.authorizationService.isLoggedIn.pipe(pairwise()).subscribe(([was, is]) => {
      // Only a logout withdraws the offer of a PIN. When the app starts, the server's first "nobody is logged in" may
      // come late, in the middle of a login.
      if (was && !is) this.declinePin();
    });
    // Forgets a typed password when somebody else logs in: its owner may have left before the last step of his login.
    inject(PlayerSession).named$.subscribe((player) => {
      const typed = this.typed();
      if (!typed || player === undefined) return;
      if (!isSameLogin(player, typed.login)) this.declinePin();
      // The device still holds another account's PIN: this player would be asked for that PIN instead of choosing his
      // own.
      else if (!this.isKept(player)) this.clear();
    });
  }

  get password(): string {
    return this.kept().password ?? '';
  }

  /** Keeps the login and password just typed until the player has chosen a PIN or declined it. */
  offerPin(account: Account): void {
    if (this.isOffered) this.typed.set(account);
  }
  declinePin(): void {
    this.typed.set(undefined);
    this.authorizationService.setUpPinAfterLogin(false);
  }

  /** Keeps the account with its PIN: from now on the PIN is enough to log in. */
  keepPin(pin: string, account = this.typed()): void {
    if (account && this.isOffered) this.keep({ ...account, pin });
    this.typed.set(undefined);
  }

  /** Keeps the PIN working after its account's password has changed. */
  renewPassword(password: string, login: string): void {
    this.typed.update((typed) => (typed && isSameLogin(typed.login, login) ? { login, password } : typed));
    if (this.isKept(login)) this.keep({ ...this.kept(), password });
  }

  /** Whether the PIN kept on this device belongs to this account. */
  isKept(login: string): boolean {
    return !!this.pin() && isSameLogin(this.kept().login ?? '', login);
  }

  /** Whether the PIN is right. The last of three wrong ones in a row makes the device forget the account. */
  checkPin(pin: string): boolean {
    const isRight = pin === this.pin();
    const wrongPins = isRight ? 0 : this.wrongPins() + 1;
    this.keep(wrongPins < MOST_WRONG_PINS ? { ...this.kept(), wrongPins } : {});
    return isRight;
  }

  clear(): void {
    this.keep({});
  }

  /** Writes account and PIN in a single write: the phone's storage may finish two writes in any order. */
  private keep(account: Partial<KeptAccount>): void {
    this.kept.set(account);
    this.localStorageService.updateLocalStorage(STORE, account);
  }
}
