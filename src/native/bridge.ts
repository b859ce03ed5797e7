/**
 * Functions that the phone's shell offers the page in the global `quorvaBridge`. Older shells and ordinary browsers
 * lack some or all of them, so `native` checks for them at every call.
 *
 * The shell must never offer them to an iframe, because they give access to login, password and PIN.
 * `docs/phone-shell.md` lists all requirements.
 *
 * The shell also fires the document events "deviceready", "pause", "resume" and "backbutton".
 */
export interface NativeBridge {
  device?: { id: string; model: string; platform: 'Android' | 'iOS' };
  app?: { exit(): void };
  screen?: { keepAwake(): void };
  keyboard?: KeyboardSettings;
  /**
   * Phones don't need `history`. When the phone app runs in a browser, `history` keeps the browser's address bar and
   * Back button up to date.
   */
  history?: {
    /**
     * Tells the shell the current page's address. `stepsBack` is how many times the back button can be pressed before
     * it leaves the app.
     */
    show(address: string, stepsBack: number): void;
  };
  links?: { subscribe(event: 'universalLinksOpen', listener: (link: UniversalLink) => void): void };
  browser?: { open(url: string, target: BrowserTarget, options?: string): BrowserWindow };
  packages?: PackageInstaller;
  permissions?: { request(names: readonly AndroidPermission[]): Promise<boolean> };
  /** The device's secure storage for passwords and keys. */
  credentials?: {
    read(name: string): Promise<string | null>;
    write(name: string, text: string): Promise<void>;
  };
}

interface KeyboardSettings {
  shrinkView: boolean;
  disableScrollingInShrinkView: boolean;
  hideFormAccessoryBar: boolean;
}

export interface UniversalLink {
  url: string;
  host: string;
}

/** "_self" and "_blank" open the in-app browser. "_system" opens the phone's own browser. */
export type BrowserTarget = '_self' | '_blank' | '_system';

interface BrowserWindow {
  onLoadError(listener: (message: string) => void): void;
}

export type AndroidPermission = 'CAMERA' | 'RECORD_AUDIO';

interface PackageInstaller {
  /**
   * Saves a file in the app's own folder on external storage and returns the file's native address. An existing file
   * with the same name is replaced.
   */
  save(fileName: string, content: Blob): Promise<string>;
  install(fileAddress: string, type: string): Promise<void>;
}

declare global {
  var quorvaBridge: NativeBridge | undefined;
}

/** Use this object to call the phone's shell. No other code may use `quorvaBridge`. */
export const native = {
  get isPresent(): boolean {
    return !!globalThis.quorvaBridge;
  },
  get device(): NativeBridge['device'] {
    return globalThis.quorvaBridge?.device;
  },
  get packages(): PackageInstaller | undefined {
    return globalThis.quorvaBridge?.packages;
  },
  get credentials(): NativeBridge['credentials'] {
    return globalThis.quorvaBridge?.credentials;
  },
  exitApp(): void {
    globalThis.quorvaBridge?.app?.exit();
  },
  showAddress(address: string, stepsBack: number): void {
    globalThis.quorvaBridge?.history?.show(address, stepsBack);
  },
  keepAwake(): void {
    globalThis.quorvaBridge?.screen?.keepAwake();
  },
  setKeyboard(settings: KeyboardSettings): void {
    const keyboard = globalThis.quorvaBridge?.keyboard;
    if (keyboard) Object.assign(keyboard, settings);
  },
  onUniversalLink(listener: (link: UniversalLink) => void): void {
    globalThis.quorvaBridge?.links?.subscribe('universalLinksOpen', listener);
  },
  /**
   * Opens an address in the shell's browser. Without a shell, the app itself runs in a browser, which then opens the
   * address.
   */
  openBrowser(url: string, target: BrowserTarget, options?: string): BrowserWindow | undefined {
    const browser = globalThis.quorvaBridge?.browser;
    if (browser) return browser.open(url, target, options);
    globalThis.open(url, target === '_self' ? '_self' : '_blank', 'noopener');
    return undefined;
  },
  /**
   * Asks the user for permissions, and resolves to whether he has granted them. If the shell can't ask, resolves to
   * true, because the browser then asks him itself.
   */
  async requestPermissions(names: readonly AndroidPermission[]): Promise<boolean> {
    return (await globalThis.quorvaBridge?.permissions?.request(names)) ?? true;
  },
  /** Listens for an event from the shell. Returns a function that stops listening. */
  on(event: 'pause' | 'resume' | 'backbutton', listener: () => void): () => void {
    document.addEventListener(event, listener);
    return () => document.removeEventListener(event, listener);
  },
};
