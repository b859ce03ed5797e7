import type { BrowserTarget, NativeBridge, UniversalLink } from './bridge';

/**
 * Plays the phone's shell in a browser, in development and browser builds only. A page that brings its own
 * `quorvaBridge` keeps it, and fires "deviceready" itself.
 *
 * Tests reach the switches through the global `bridgeImitation`.
 */
interface BridgeImitation {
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
        const tab = globalThis.open(url, '_blank');
        // Some seconds after a tap, browsers no longer allow a new tab. The page, such as the bank's, then opens in
        // this one.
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
  // The app may start at once: the page's load event would also wait for its pictures and fonts.
  setTimeout(ready);
}

/**
 * Lets any page be opened directly, by its own address or as "/#/pl/zaklady-na-zywo": it becomes the address that the
 * app opens first.
 */
function openTypedAddress(): void {
  const { hash, pathname, search } = location;
  const address = hash.startsWith('#/') ? hash.slice(1) : pathname + search;
  if (address === '/') return;
  try {
    localStorage.setItem('lastLocation', address);
  } catch {
    // The browser refuses to store the address: the app opens its start page.
  }
}

interface EntryState {
  run: number;
  step: number;
}

/** Phones have no Forward button: the browser's counts as a tap on a link to the next page. */
function openInApp(address: string): void {
  const link = document.body.appendChild(document.createElement('a'));
  link.href = address;
  link.setAttribute('mobilePreventOpenLink', 'true');
  link.click();
  link.remove();
}

/**
 * Makes the browser's Back work as the phone's back button. The browser's history has one entry for every press that
 * stays inside the app; the last entry has the address of the present page.
 */
function browserHistory(): NonNullable<NativeBridge['history']> {
  const run = performance.timeOrigin;
  let step = 0;
  let wanted = { address: '', steps: 0 };
  /**
   * For how many of the app's steps back the browser's history already has an entry. After a reload the entries of the
   * earlier run are still there.
   */
  let below = (history.state as EntryState | null)?.run ? Infinity : 0;
  let isMoving = false;

  const settle = () => {
    const steps = wanted.steps - below;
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
      // The browser's Forward button was pressed: the app opens the next page, and then calls `show` with its address.
      // A closed layer, such as the betslip, has no address of its own and can't be opened this way.
      if (presses < 0 && address !== wanted.address) return openInApp(address);
      for (let press = 0; press < presses; press++) document.dispatchEvent(new Event('backbutton'));
    }
    settle();
  });

  return {
    show(address, steps) {
      wanted = { address, steps };
      below = Math.min(below, steps);
      settle();
    },
  };
}
