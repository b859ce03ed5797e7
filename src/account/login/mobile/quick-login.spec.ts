import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { LocalStorageService } from '../../../core/device/local-storage.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { QuickLoginService } from './quick-login.service';

it("a login by password keeps the PIN that the phone couldn't read, and a newly chosen PIN replaces it", async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const account = { login: 'gracz', password: 'Gracz+2027' };
  const stored = { 'login-mobile': JSON.stringify({ ...account, pin: '1234' }) };
  globalThis.quorvaBridge = {
    credentials: {
      read: async () => Promise.reject(new Error('locked')),
      write: async (name, text) => void Object.assign(stored, { [name]: text }),
    },
  };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: AuthorizationService,
        useValue: { isLoggedIn: new BehaviorSubject(true), setUpPinAfterLogin: () => undefined },
      },
    ],
  });
  await TestBed.inject(LocalStorageService).loadSecureStores();
  const quickLogin = TestBed.inject(QuickLoginService);
  const pin = () => (JSON.parse(stored['login-mobile']) as { pin?: string }).pin;

  quickLogin.offerPin(account);
  TestBed.inject(PlayerSession).identified$.next('gracz');
  expect(pin()).toBe('1234');
  quickLogin.keepPin('5678');
  expect(pin()).toBe('5678');
  globalThis.quorvaBridge = undefined;
  vi.restoreAllMocks();
});
