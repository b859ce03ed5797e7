import { EnvironmentInjector, Service, inject } from '@angular/core';
import { map } from 'rxjs';
import { environment } from '../../environments/environment';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { type TerminalHost, terminalHost } from '../../native/terminal-host';
import { UserType } from '../../records/account.enums';
import { DisplayKind } from '../../records/app.enums';
import type { SignedId } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';
import { DeviceKeyService } from '../../session/device-key.service';
import { DisplayLink } from '../../session/ports';
import { type RsaKeyPair, generateRsaKeyPair, publicKeyOf } from '../../session/rsa';
import { TerminalAuthorizationService } from '../../session/terminal-authorization.service';
import { MappingSettingsService } from '../mapping-settings/mapping-settings.service';
import { imitatedAcceptor } from './imitated-acceptor';
import { imitatedPrinter } from './imitated-printer';
import { ImitatedTopWindow } from './imitated-top-window';

const STORE = LocalStorageNamespace.FAKE_TERMINAL;
/**
 * Where the device's secrets are stored. They include the signing key that the mapping page can give the imitated host,
 * which then uses that key in place of the device's own.
 */
const KEYS = LocalStorageNamespace.DEVICE_KEY;
const GIVEN_KEY = 'imitatedTerminal';

declare global {
  /**
   * Set before the app starts, to make logins work as in a shop, where the terminal logs itself in again after a
   * logout.
   */
  var hasShopSession: boolean | undefined;
}

/** Imitates a shop terminal's host program in a plain browser. What a real host offers is never replaced. */
@Service()
export class FakeTerminalApiService {
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly injector = inject(EnvironmentInjector);
  private readonly localStorageService = inject(LocalStorageService);
  private readonly mappingSettingsService = inject(MappingSettingsService);
  private readonly topWindow = new ImitatedTopWindow();

  constructor() {
    this.localStorageService.initialize(STORE);
    this.localStorageService.initialize(KEYS);
    this.hideOldKey();
    inject(DisplayLink).currentDisplay.subscribe((display) => {
      if (display === DisplayKind.TOP) this.setupFakeTopDisplayAPI();
    });
  }

  initTerminalFakeApiIfNeeded(): void {
    this.install({
      TerminalSignedId: () => (token) => this.sign(token),
      TerminalVersion: () => () => '0.0.1',
      TerminalPrinterWidth: () => () => 600,
      TerminalSave: () => (key, value) => this.localStorageService.setValue(STORE, key, String(value)),
      TerminalLoad: () => () => this.localStorageService.getValue<string>(STORE, 'palcedBetValue') ?? 0,
      TerminalPrint: () => imitatedPrinter(this.injector),
      TerminalAuxScreenUrl: () => (address) => this.topWindow.open(address),
      TerminalSendMessage: () => {
        this.topWindow.listen();
        return (source, text) => this.topWindow.send(source, text);
      },
      TerminalFiscalDrawerOpen: () => () => console.info('open fake fiscal drawer'),
      TerminalGetMoneyDepositPublicKey: () => () => this.publicKey(),
      TerminalGetMoneyDepositHardware: () => () => ({ deposit_supported: true }),
      // A device's identity is never made up where money is real.
      ...(!environment.production && { TerminalSerialNumber: () => () => this.serialNumber }),
    });
    // The acceptor's functions are imitated together: it is one device, and a host that lacks one of them has no
    // acceptor.
    if (!('TerminalGetMoneyDepositStatus' in terminalHost))
      Object.assign(terminalHost, imitatedAcceptor(this.injector));
    if (!globalThis.hasShopSession) this.loosenSession();
    this.mappingSettingsService.disableInputs.set(false);
  }

  /** Called when this window becomes the top display: imitates the host there, too. */
  setupFakeTopDisplayAPI(): void {
    if (terminalHost.TerminalAuxScreenUrl) return;
    this.topWindow.connectToOpener();
    terminalHost.TerminalSendMessage = (source, text) => {
      if (this.topWindow.isConnected) this.topWindow.send(source, text);
      else console.error('Opener is null');
    };
  }

  generateRSAKeyPair(): Promise<RsaKeyPair> {
    return generateRsaKeyPair(2048);
  }

  getTerminalName(): string | null {
    return this.localStorageService.getValue(STORE, 'terminalName');
  }

  keepTerminalDataInLocalStorage(terminalName: string, privateKey: string): void {
    this.localStorageService.setValue(STORE, 'terminalName', terminalName);
    this.localStorageService.setValue(KEYS, GIVEN_KEY, privateKey);
  }

  /**
   * Adds an imitated function only where the host lacks it. A function that was set to `undefined` before stays
   * missing.
   */
  private install(functions: { [Name in keyof TerminalHost]?: () => TerminalHost[Name] }): void {
    for (const [name, make] of Object.entries(functions))
      if (!(name in terminalHost)) Object.assign(terminalHost, { [name]: make() });
  }

  /**
   * In a browser people log in and out as they like: the imitated terminal doesn't log itself in again after a logout.
   */
  private loosenSession(): void {
    const session = this.injector.get(AuthorizationService);
    if (!(session instanceof TerminalAuthorizationService)) return;
    session.canShowLoginButton = session.isLoggedIn.pipe(map((isLoggedIn) => !isLoggedIn));
    session.canShowLogoutButton = session.isLoggedIn.pipe(map((isLoggedIn) => !!isLoggedIn));
    session.autoLoginTerminalAfterLogout = false;
  }

  private get serialNumber(): string {
    const kept = this.getTerminalName();
    if (kept) return kept;
    const session = this.injector.get(AuthorizationService);
    const wanted = session instanceof TerminalAuthorizationService ? session.wantedUserType : undefined;
    return wanted === UserType.merchant ? 'default_pos' : 'default_terminal';
  }

  private async sign(token: string): Promise<SignedId> {
    const key = this.givenKey ?? (await this.deviceKeyService.signingKey());
    const name = terminalHost.TerminalSerialNumber?.() ?? this.serialNumber;
    return this.injector.get(AuthorizationService).generateSignedId(token, name, key);
  }

  private publicKey(): Promise<string> {
    return this.givenKey ? publicKeyOf(this.givenKey) : this.deviceKeyService.publicKey();
  }

  private get givenKey(): string | null {
    return this.localStorageService.getValue(KEYS, GIVEN_KEY);
  }

  /** Earlier versions kept the imitated host's signing key in plain text: the key moves to the device's secrets. */
  private hideOldKey(): void {
    const { privateKey, ...others } = this.localStorageService.getLocalStorage(STORE);
    if (!privateKey) return;
    if (!this.givenKey) this.localStorageService.setValue(KEYS, GIVEN_KEY, privateKey);
    this.localStorageService.updateLocalStorage(STORE, others);
  }
}
