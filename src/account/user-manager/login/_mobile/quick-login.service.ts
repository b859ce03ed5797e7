import { Service, inject } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';

const STORE = LocalStorageNamespace.LOGIN_MOBILE;
const MOST_WRONG_PINS = 3;

/**
 * Login, password and PIN of this phone's owner, in the device's credential storage. Wrong PINs are counted there too:
 * closing the dialog or the app must not give a finder new tries.
 */
@Service()
export class QuickLoginService {
  private readonly localStorageService = inject(LocalStorageService);

  constructor() {
    this.localStorageService.initialize(STORE);
  }

  get login(): string {
    return this.read('login') ?? '';
  }
  get password(): string {
    return this.read('password') ?? '';
  }
  get pin(): string | null {
    return this.read('pin');
  }
  get wrongPins(): number {
    return this.localStorageService.getValue<number>(STORE, 'wrongPins') ?? 0;
  }

  keepAccount(login: string, password: string): void {
    // Written at once: the phone's storage may finish two writes in any order.
    this.localStorageService.updateLocalStorage(STORE, {
      ...this.localStorageService.getLocalStorage(STORE),
      login,
      password,
    });
  }

  keepPin(pin: string): void {
    this.localStorageService.setValue(STORE, 'pin', pin);
  }

  /** The last wrong PIN in a row forgets the account. */
  checkPin(pin: string): boolean {
    const isRight = pin === this.pin;
    const wrongPins = isRight ? 0 : this.wrongPins + 1;
    if (wrongPins < MOST_WRONG_PINS) this.localStorageService.setValue(STORE, 'wrongPins', wrongPins);
    else this.clear();
    return isRight;
  }

  clear(): void {
    this.localStorageService.clearLocalStorage(STORE);
  }

  private read(field: string): string | null {
    return this.localStorageService.getValue<string>(STORE, field);
  }
}
