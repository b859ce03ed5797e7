import type { BrowserTarget, NativeBridge, UniversalLink } from './bridge';

/**
 * The shell's part in a browser: development and browser builds only. A page that brings its own `quorvaBridge` keeps
 * it, and fires "deviceready" itself.
 *
 * Tests reach the switches through the global `bridgeImitation`.
 */
export interface BridgeImitation {
  refusePermissions: boolean;
  /** Everything that was asked of the shell, oldest first. */
  readonly calls: { name: string; detail?: unknown }[];
  openLink(url: string): void;
}

declare global {
  var bridgeImitation: BridgeImitation | undefined;
}

export function imitateBridge(): void {
  if (globalThis.quorvaBridge) return;
  const calls: BridgeImitation['calls'] = [];
  const linkListeners: ((link: UniversalLink) => void)[] = [];
  const note = (name: string, detail?: unknown) => void calls.push({ name, detail });
  const imitation: BridgeImitation = {
    refusePermissions: false,
    calls,
    openLink: (url) => linkListeners.forEach((listener) => listener({ url, host: new URL(url).host })),
  };
  const bridge: NativeBridge = {
    device: { id: 'browser-device', model: 'Browser Phone', platform: 'Android' },
    app: { exit: () => note('exit') },
    screen: { keepAwake: () => note('keepAwake') },
    keyboard: { shrinkView: false, disableScrollingInShrinkView: false, hideFormAccessoryBar: false },
    links: { subscribe: (_event, listener) => void linkListeners.push(listener) },
    browser: {
      open(url: string, target: BrowserTarget, options?: string) {
        note('openBrowser', { url, target, options });
        globalThis.open(url, '_blank', 'noopener');
        return { onLoadError: () => undefined };
      },
    },
    packages: {
      save: async (fileName, content) => {
        note('savePackage', { fileName, size: content.size });
        return `file:///external/${fileName}`;
      },
      install: async (fileAddress, type) => note('installPackage', { fileAddress, type }),
    },
    permissions: {
      request: async (names) => {
        note('requestPermissions', names);
        return !imitation.refusePermissions;
      },
    },
  };
  globalThis.quorvaBridge = bridge;
  globalThis.bridgeImitation = imitation;
  openAddressOfHash();
  const ready = () => document.dispatchEvent(new Event('deviceready'));
  if (document.readyState === 'complete') setTimeout(ready);
  else addEventListener('load', () => setTimeout(ready), { once: true });
}

/** Lets any page be opened directly: "/#/pl/zaklady-na-zywo" becomes the address that the app opens first. */
function openAddressOfHash(): void {
  const address = location.hash.slice(1);
  if (address.startsWith('/')) localStorage.setItem('lastLocation', decodeURI(address));
}
