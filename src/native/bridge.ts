/**
 * What the phone's shell offers the page under the global `quorvaBridge`. Each group may be missing (older shells, a
 * plain browser), so the functions of `native` test for it at every call.
 *
 * Only the app's own page may reach the bridge, never a frame: it exposes login, password and PIN.
 * `docs/phone-shell.md` lists what else the shell must do.
 *
 * The shell also fires the document events "deviceready", "pause", "resume" and "backbutton".
 */
export interface NativeBridge {
  device?: { id: string; model: string; platform: 'Android' | 'iOS' };
  app?: { exit(): void };
  screen?: { keepAwake(): void };
  keyboard?: KeyboardSettings;
  /** Only in a shell that shows the page's address and has a back button of its own. */
  history?: {
    /** Tells the shell which page the app is on, and how many presses of the back button stay inside the app. */
    show(address: string, stepsBack: number): void;
  };
  links?: { subscribe(event: 'universalLinksOpen', listener: (link: UniversalLink) => void): void };
  browser?: { open(url: string, target: BrowserTarget, options?: string): BrowserWindow };
  packages?: PackageInstaller;
  permissions?: { request(names: readonly AndroidPermission[]): Promise<boolean> };
  /** The device's secure credential storage; texts by name. */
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

/** "_self" and "_blank" are the in-app browser, "_system" is the phone's own. */
export type BrowserTarget = '_self' | '_blank' | '_system';

interface BrowserWindow {
  onLoadError(listener: (message: string) => void): void;
}

export type AndroidPermission = 'CAMERA' | 'RECORD_AUDIO';

interface PackageInstaller {
  /** Replaces the file of that name in the app's own folder on external storage, and returns its native address. */
  save(fileName: string, content: Blob): Promise<string>;
  install(fileAddress: string, type: string): Promise<void>;
}

declare global {
  var quorvaBridge: NativeBridge | undefined;
}

/** The only code that touches the bridge's globals. */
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
  /** If no shell offers a browser, the page itself runs in a plain one, which opens the address. */
  openBrowser(url: string, target: BrowserTarget, options?: string): BrowserWindow | undefined {
    const browser = globalThis.quorvaBridge?.browser;
    if (browser) return browser.open(url, target, options);
    globalThis.open(url, target === '_self' ? '_self' : '_blank', 'noopener');
    return undefined;
  },
  /** Without the shell the web view itself asks the user. */
  async requestPermissions(names: readonly AndroidPermission[]): Promise<boolean> {
    return (await globalThis.quorvaBridge?.permissions?.request(names)) ?? true;
  },
  /** Listens to one of the shell's document events. Returns the function that stops listening. */
  on(event: 'pause' | 'resume' | 'backbutton', listener: () => void): () => void {
    document.addEventListener(event, listener);
    return () => document.removeEventListener(event, listener);
  },
};
