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
const SECRETS = LocalStorageNamespace.DEVICE_KEY;
const KEY_FROM_MAPPING_PAGE = 'imitatedTerminal';

declare global {
  /** If this is set before the app starts, the imitated terminal logs itself in again after a logout, as in a shop. */
  var hasShopSession: boolean | undefined;
}

/** Imitates a shop terminal's host in a plain browser. Functions of a real host are never replaced. */
@Service()
export class FakeTerminalApiService {
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly injector = inject(EnvironmentInjector);
  private readonly localStorageService = inject(LocalStorageService);
  private readonly mappingSettingsService = inject(MappingSettingsService);
  private readonly topWindow = new ImitatedTopWindow();

  constructor() {
    this.localStorageService.initialize(STORE);
    this.localStorageService.initialize(SECRETS);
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
      // In production, a device must not use an invented serial number.
      ...(!environment.production && { TerminalSerialNumber: () => () => this.serialNumber }),
    });
    // Either all functions that control the banknote acceptor are imitated or none, because all of them deal with the
    // same banknotes.
    if (!('TerminalGetMoneyDepositStatus' in terminalHost))
      Object.assign(terminalHost, imitatedAcceptor(this.injector));
    if (!globalThis.hasShopSession) this.loosenSession();
    this.mappingSettingsService.disableInputs.set(false);
  }

  /** Imitates the host in the window of the top display. */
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
    this.localStorageService.setValue(SECRETS, KEY_FROM_MAPPING_PAGE, privateKey);
  }

  /** Adds the functions that the host lacks. A function that was set to `undefined` on purpose isn't added. */
  private install(functions: { [Name in keyof TerminalHost]?: () => TerminalHost[Name] }): void {
    for (const [name, make] of Object.entries(functions))
      if (!(name in terminalHost)) Object.assign(terminalHost, { [name]: make() });
  }

  /**
   * In a plain browser, users can log in and out freely. The imitated terminal doesn't log itself in again after a
   * logout.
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
    const key = this.keyFromMappingPage ?? (await this.deviceKeyService.signingKey());
    const name = terminalHost.TerminalSerialNumber?.() ?? this.serialNumber;
    return this.injector.get(AuthorizationService).generateSignedId(token, name, key);
  }

  private publicKey(): Promise<string> {
    return this.keyFromMappingPage ? publicKeyOf(this.keyFromMappingPage) : this.deviceKeyService.publicKey();
  }

  private get keyFromMappingPage(): string | null {
    return this.localStorageService.getValue(SECRETS, KEY_FROM_MAPPING_PAGE);
  }

  /** Earlier versions stored the signing key in plain text. This moves it to the device's secrets. */
  private hideOldKey(): void {
    const { privateKey, ...others } = this.localStorageService.getLocalStorage(STORE);
    if (!privateKey) return;
    if (!this.keyFromMappingPage) this.localStorageService.setValue(SECRETS, KEY_FROM_MAPPING_PAGE, privateKey);
    this.localStorageService.updateLocalStorage(STORE, others);
  }
}
