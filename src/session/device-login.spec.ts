import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY } from 'rxjs';
import { environment } from '../environments/environment';
import { outcome } from '../core/requests/command';
import { LocalStorageService } from '../core/device/local-storage.service';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../core/live/websocket.service';
import { DeviceKeyService } from './device-key.service';
import { MobileAppAuthorizationService } from './mobile-app-authorization.service';
import { generateRsaKeyPair, signWithSha1 } from './rsa';

const { userApi, sportsBookApi } = environment.gatewaysUrl;
const AUTH = `${sportsBookApi}_api/v1/auth/terminal/`;
const cashier = { status: 'logged', session: 's', login: 'kasjer', user_type: 'm' };

/** Verifies a signature with the built-in cryptography, so that the signing library doesn't check itself. */
async function isSignedBy(pemPublicKey: string, text: string, signature: string): Promise<boolean> {
  const algorithm = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-1' };
  const der = Uint8Array.from(atob(pemPublicKey.replace(/-----.*?-----|\s/g, '')), (char) => char.charCodeAt(0));
  const bytes = Uint8Array.from(signature.match(/../g) ?? [], (pair) => parseInt(pair, 16));
  const key = await crypto.subtle.importKey('spki', der, algorithm, false, ['verify']);
  return crypto.subtle.verify(algorithm, key, bytes, new TextEncoder().encode(text));
}

describe('device login of a cashier', () => {
  const navigateByUrl = vi.fn();
  let session: MobileAppAuthorizationService;
  let backend: HttpTestingController;

  beforeEach(() => {
    navigateByUrl.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: DialogOutletService, useValue: { open: vi.fn() } },
        { provide: WebsocketService, useValue: { subscribe: vi.fn(), unsubscribe: vi.fn(), opened$: EMPTY } },
        { provide: Router, useValue: { events: EMPTY, navigateByUrl } },
      ],
    });
    session = TestBed.inject(MobileAppAuthorizationService);
    backend = TestBed.inject(HttpTestingController);
  });

  const logInAsCashier = async () => {
    backend.expectOne(`${userApi}user/info/`).flush(cashier);
    backend.expectOne(`${AUTH}generate-token/`).flush('"żeton", 1');
    return vi.waitFor(() => backend.expectOne(AUTH));
  };

  it('is signed with the phone’s mapped key', async () => {
    let mapped = false;
    outcome(session.mapNewTerminal('phone')).subscribe(() => (mapped = true));
    const mapping = await vi.waitFor(() => backend.expectOne(`${AUTH}map/`));
    mapping.flush({ name: 'phone' });
    expect(mapped).toBe(true);

    const login = await logInAsCashier();
    const { signed_data, signature } = login.request.body.terminal_signed_id;
    expect(signed_data).toMatch(/^\{"id": "mobiletest", "utc_time": "[\d-]{10} [\d:]{8}", "user_data": "/);
    expect(JSON.parse(signed_data).user_data).toContain('żeton');
    expect(await isSignedBy(mapping.request.body.public_key, signed_data, signature)).toBe(true);
    expect(await isSignedBy(mapping.request.body.public_key, `${signed_data} `, signature)).toBe(false);

    login.flush({ type: 'merchant', name: 'phone' });
    await vi.waitFor(() => expect(session.isLoggedInAsMerchant()).toBe(true));
  });

  it('gets a signing key even without the browser’s own cryptography', async () => {
    const { subtle } = crypto;
    vi.spyOn(crypto, 'subtle', 'get').mockReturnValue(undefined as unknown as SubtleCrypto);
    const keys = await generateRsaKeyPair(512);
    vi.spyOn(crypto, 'subtle', 'get').mockReturnValue(subtle);
    expect(await isSignedBy(keys.publicKey, 'text', await signWithSha1('text', keys.privateKey))).toBe(true);
    vi.restoreAllMocks();
  });

  it("is signed with the phone's known key, even if the phone couldn't read that key at first", async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const stored = new Map<string, string>();
    let isReadable = true;
    globalThis.quorvaBridge = {
      credentials: {
        read: async (name) => {
          if (!isReadable) throw new Error('locked');
          return stored.get(name) ?? null;
        },
        write: async (name, text) => void stored.set(name, text),
      },
    };
    const start = async () => {
      TestBed.resetTestingModule();
      await TestBed.inject(LocalStorageService).loadSecureStores();
      return TestBed.inject(DeviceKeyService);
    };
    const key = await (await start()).signingKey();
    const before = [...stored];
    isReadable = false;
    const phone = await start();
    await expect(phone.signingKey()).rejects.toThrow('locked');
    expect([...stored]).toEqual(before);
    isReadable = true;
    expect(await phone.signingKey()).toBe(key);
    globalThis.quorvaBridge = undefined;
    vi.restoreAllMocks();
  });

  it('opens the mapping page for an unknown phone', async () => {
    (await logInAsCashier()).flush({ detail: 'unknown' }, { status: 403, statusText: 'refused' });
    await vi.waitFor(() => expect(session.terminalAuthErrorResponse$.value).toEqual({ detail: 'unknown' }));
    expect(session.isLoggedIn.value).toBeUndefined();
    expect(navigateByUrl).toHaveBeenCalledExactlyOnceWith('/en/mapping-settings');
  });

  it('is tried again when the app is reopened, and opens the mapping page only once', async () => {
    (await logInAsCashier()).flush({ detail: 'unknown' }, { status: 403, statusText: 'refused' });
    await vi.waitFor(() => expect(session.terminalAuthErrorResponse$.value).toBeDefined());
    const comeBack = () => {
      for (const isHidden of [true, false]) {
        vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
        document.dispatchEvent(new Event('visibilitychange'));
      }
      return logInAsCashier();
    };
    (await comeBack()).flush({ detail: 'unknown' }, { status: 403, statusText: 'refused' });
    (await comeBack()).flush({ type: 'merchant', name: 'phone' });
    await vi.waitFor(() => expect(session.isLoggedInAsMerchant()).toBe(true));
    expect(navigateByUrl).toHaveBeenCalledOnce();
    expect(session.terminalAuthErrorResponse$.value).toBeUndefined();
  });
});
