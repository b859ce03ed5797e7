import type { BrowserTarget, NativeBridge, UniversalLink } from './bridge';

/**
 * Imitates the phone's shell in a browser. If the page already has a `quorvaBridge`, nothing is imitated, and the page
 * must fire "deviceready" itself.
 *
 * Browser tests control the imitation through the global `bridgeImitation`.
 */
interface BridgeImitation {
  refusePermissions: boolean;
  /** All calls of the shell's functions, oldest first. */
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
        const tab = globalThis.open(url, '_blank');
        // Browsers block a new tab if the last tap was more than a few seconds ago. `tab` is then null, and the page
        // opens in place of the app.
        if (tab) tab.opener = null;
        else location.assign(url);
        return { onLoadError: () => undefined };
      },
    },
    history: browserHistory(),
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
  const ready = () => {
    openTypedAddress();
    document.dispatchEvent(new Event('deviceready'));
  };
  // Starts the app without waiting for the page's `load` event, which would also wait for pictures and fonts.
  setTimeout(ready);
}

/**
 * Opens the app at the address in the browser's address bar, such as "/pl/zaklady-na-zywo" or "/#/pl/zaklady-na-zywo".
 * The app reads its first address from `lastLocation`.
 */
function openTypedAddress(): void {
  const { hash, pathname, search } = location;
  const address = hash.startsWith('#/') ? hash.slice(1) : pathname + search;
  if (address === '/') return;
  try {
    localStorage.setItem('lastLocation', address);
  } catch {
    // The browser's storage is full or blocked, so the app starts on its start page instead of at the typed address.
  }
}

interface EntryState {
  run: number;
  step: number;
}

/**
 * Opens the next page after the browser's Forward button was pressed. Phones have no such button, so this function
 * imitates a tap on a link to that page.
 */
function openInApp(address: string): void {
  const link = document.body.appendChild(document.createElement('a'));
  link.href = address;
  link.setAttribute('mobilePreventOpenLink', 'true');
  link.click();
  link.remove();
}

/**
 * Makes the browser's Back button work like the phone's. For this, the browser's history gets one entry for each step
 * that the app can go back.
 */
function browserHistory(): NonNullable<NativeBridge['history']> {
  const run = performance.timeOrigin;
  let step = 0;
  let wanted = { address: '', steps: 0 };
  // After a reload, the number of old history entries is unknown until `show` is called for the first time. Until then,
  // it is `Infinity`.
  let entriesFromBeforeReload = (history.state as EntryState | null)?.run ? Infinity : 0;
  let isMoving = false;

  const settle = () => {
    const steps = wanted.steps - entriesFromBeforeReload;
    if (isMoving || !wanted.address) return;
    if (step > steps) {
      isMoving = true;
      history.go(steps - step);
      step = steps;
      return;
    }
    history.replaceState({ run, step } satisfies EntryState, '', step === steps ? wanted.address : undefined);
    while (step < steps) history.pushState({ run, step: ++step } satisfies EntryState, '', wanted.address);
  };
  addEventListener('popstate', ({ state }: PopStateEvent) => {
    const entry = state as EntryState | null;
    if (isMoving) isMoving = false;
    else if (entry?.run !== run) {
      location.reload();
      return;
    } else {
      const presses = step - entry.step;
      step = entry.step;
      const address = location.pathname + location.search;
      // The browser's Forward button was pressed. The app opens the page at this address and then calls `show`, which
      // updates the history.
      if (presses < 0 && address !== wanted.address) return openInApp(address);
      for (let press = 0; press < presses; press++) document.dispatchEvent(new Event('backbutton'));
    }
    settle();
  });

  return {
    show(address, steps) {
      wanted = { address, steps };
      entriesFromBeforeReload = Math.min(entriesFromBeforeReload, steps);
      settle();
    },
  };
}
