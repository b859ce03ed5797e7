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
 * Stores the login, password and PIN of the phone's owner in the device's credential storage. Wrong PINs are counted
 * there, too, so that a restart doesn't allow more tries.
 */
@Service()
export class QuickLoginService {
  private readonly localStorageService = inject(LocalStorageService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly isLoggedIn = toSignal(this.authorizationService.isLoggedIn);
  /** The account and its PIN, as stored on the device. Empty if no PIN is stored. */
  private readonly kept = signal<Partial<KeptAccount>>(this.localStorageService.getLocalStorage(STORE));
  /**
   * Login and password that the player has just typed. They stay in memory until he chooses a PIN, and are never stored
   * without one.
   */
  private readonly typed = signal<Account | undefined>(undefined);

  /**
   * Whether a PIN can be stored on this device. Only the phone app allows it, because terminals and browsers are used
   * by many people.
   */
  readonly isOffered = inject(MobileGuardService).isMobileApp && !environment.disablePinModal;
  /** Whether the player can choose a PIN now. He has to be logged in and must have just typed his password. */
  readonly canSetPin = computed(() => !!this.typed() && !!this.isLoggedIn());

  /** Username of the account whose PIN is stored, or for which the player is choosing a PIN. */
  readonly login = computed(() => this.kept().login ?? this.typed()?.login ?? '');
  readonly pin = computed(() => this.kept().pin);
  readonly wrongPins = computed(() => this.kept().wrongPins ?? 0);

  constructor() {
    this.authorizationService.isLoggedIn.pipe(pairwise()).subscribe(([was, is]) => {
      // The typed password must not stay in memory after a logout. `declinePin()` deletes the password and withdraws
      // the offer to choose a PIN.
      if (was && !is) this.declinePin();
    });
    // Forgets the typed password when another player logs in. The player who typed it may have left before the last
    // step of his login.
    inject(PlayerSession).identified$.subscribe((player) => {
      const typed = this.typed();
      if (!typed || player === undefined) return;
      if (!isSameLogin(player, typed.login)) this.declinePin();
      // The device still stores another account's PIN. It is deleted, so that this player can choose his own. If no PIN
      // is known, nothing is deleted, because the device's storage may only have been unreadable when the app started.
      else if (this.pin() && !this.isKept(player)) this.clear();
    });
  }

  get password(): string {
    return this.kept().password ?? '';
  }

  /** Keeps the typed login and password in memory until the player chooses or declines a PIN. */
  offerPin(account: Account): void {
    if (this.isOffered) this.typed.set(account);
  }
  declinePin(): void {
    this.typed.set(undefined);
    this.authorizationService.setUpPinAfterLogin(false);
  }

  /** Stores the account with its new PIN. From now on, the PIN is enough to log in. */
  keepPin(pin: string, account = this.typed()): void {
    if (account && this.isOffered) this.keep({ ...account, pin });
    this.typed.set(undefined);
  }

  /** Updates the stored password after the player has changed it, so that his PIN still works. */
  renewPassword(password: string, login: string): void {
    this.typed.update((typed) => (typed && isSameLogin(typed.login, login) ? { login, password } : typed));
    if (this.isKept(login)) this.keep({ ...this.kept(), password });
  }

  /** Whether the PIN stored on this device belongs to this account. */
  isKept(login: string): boolean {
    return !!this.pin() && isSameLogin(this.kept().login ?? '', login);
  }

  /** Returns whether the PIN is right. The third wrong PIN in a row deletes the stored account. */
  checkPin(pin: string): boolean {
    const isRight = pin === this.pin();
    const wrongPins = isRight ? 0 : this.wrongPins() + 1;
    this.keep(wrongPins < MOST_WRONG_PINS ? { ...this.kept(), wrongPins } : {});
    return isRight;
  }

  clear(): void {
    this.keep({});
  }

  /**
   * Stores the account and its PIN in a single write, because the phone's storage may finish two writes in the wrong
   * order.
   */
  private keep(account: Partial<KeptAccount>): void {
    this.kept.set(account);
    this.localStorageService.updateLocalStorage(STORE, account);
  }
}
