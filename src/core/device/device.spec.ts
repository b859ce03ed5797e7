import { HelperService } from './helper.service';
import { LocalStorageNamespace, LocalStorageService } from './local-storage.service';

describe('LocalStorageService', () => {
  afterEach(() => {
    localStorage.clear();
    globalThis.quorvaBridge = undefined;
  });

  it('keeps a store as first loaded and reads false-like values as null', () => {
    const service = new LocalStorageService();
    localStorage.setItem('betslip', '{"type":"combi","stake":0}');
    service.initialize('betslip');
    localStorage.setItem('betslip', '{"type":"single"}');
    service.initialize('betslip');
    expect(service.getValue('betslip', 'type')).toBe('combi');
    expect(service.getValue('betslip', 'stake')).toBeNull();
    expect(service.getLocalStorage('betslip')).toEqual({ type: 'single' });
  });

  it.each([LocalStorageNamespace.LOGIN_MOBILE, LocalStorageNamespace.FAKE_TERMINAL, LocalStorageNamespace.DEVICE_KEY])(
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

describe('HelperService', () => {
  const helper = new HelperService();

  it.each([
    ['Żółć (Łódź)--FC', 'zolc lodz-fc'],
    ['Straße Øst', 'strasse ost'],
  ])('makes the URL word of %s', (name, expected) => expect(helper.stringToUrl(name)).toBe(expected));

  it.each([
    [['1', '2', 'liga', 'a'], 'live', ['1', '2']],
    [['1', 'liga'], 'results', ['1', 'liga']],
    [['liga'], 'live', ['liga']],
  ])('cuts names off %o in "%s"', (parts, subPage, expected) => {
    expect(helper.removeNamesFromUrlParts(parts, subPage)).toEqual(expected);
  });
});
