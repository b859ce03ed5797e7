import { LocalStorageNamespace, LocalStorageService } from './local-storage.service';
import { plainStorage } from './plain-storage';

describe('LocalStorageService', () => {
  afterEach(() => {
    localStorage.clear();
    // If the browser refuses to store a text, the app keeps it in memory. The next test must start without that text.
    plainStorage.write('betslip', null);
    globalThis.quorvaBridge = undefined;
  });

  it('loads each store only once and returns null for falsy values', () => {
    const service = new LocalStorageService();
    localStorage.setItem('betslip', '{"type":"combi","stake":0}');
    service.initialize('betslip');
    localStorage.setItem('betslip', '{"type":"single"}');
    service.initialize('betslip');
    expect(service.getValue('betslip', 'type')).toBe('combi');
    expect(service.getValue('betslip', 'stake')).toBeNull();
    expect(service.getLocalStorage('betslip')).toEqual({ type: 'single' });
  });

  it.each([
    { name: 'full', refuses: ['setItem'] },
    { name: 'blocked', refuses: ['setItem', 'getItem', 'removeItem'] },
  ] as const)('keeps data in memory if the storage is $name, and leaves other stores alone', async ({ refuses }) => {
    localStorage.setItem('betslip', '{"type":"single"}');
    for (const operation of refuses) {
      const real = Storage.prototype[operation] as (...args: string[]) => never;
      vi.spyOn(Storage.prototype, operation).mockImplementation(function (this: Storage, ...args: string[]) {
        if (args[0] === 'betslip') throw new DOMException('no', 'QuotaExceededError');
        return real.apply(this, args);
      });
    }
    const service = new LocalStorageService();
    for (const store of ['betslip', 'bonus'] as const) {
      service.initialize(store);
      service.setValue(store, 'type', 'combi');
    }
    await new Promise((resolve) => setTimeout(resolve));
    expect(service.getLocalStorage('betslip')).toEqual({ type: 'combi' });
    vi.restoreAllMocks();
    expect(localStorage.getItem('bonus')).toBe('{"type":"combi"}');
    // The storage was too full for the new betslip. The old betslip must not reappear at the next start.
    if (refuses.length === 1) expect(localStorage.getItem('betslip')).toBeNull();
  });

  it.each([LocalStorageNamespace.LOGIN_MOBILE, LocalStorageNamespace.DEVICE_KEY])(
    'keeps "%s" in the credential storage alone',
    async (store) => {
      const secrets = new Map<string, string>();
      globalThis.quorvaBridge = {
        credentials: {
          read: async (name) => secrets.get(name) ?? null,
          write: async (name, text) => void secrets.set(name, text),
        },
      };
      const service = new LocalStorageService();
      service.initialize(store);
      service.setValue(store, 'password', 'Gracz+2027');
      expect(localStorage).toHaveLength(0);

      const nextRun = new LocalStorageService();
      await nextRun.loadSecureStores();
      nextRun.initialize(store);
      expect(nextRun.getValue(store, 'password')).toBe('Gracz+2027');
    },
  );
});
