import { EnvironmentInjector, Service, inject } from '@angular/core';
import { map } from 'rxjs';
import { environment } from '../../environments/environment';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { type TerminalHost, terminalHost } from '../../native/terminal-host';
import { MappingSettingsService } from '../mapping-settings/mapping-settings.service';
import { AuthorizationService } from '../../session/authorization.service';
import { DeviceKeyService } from '../../session/device-key.service';
import { TerminalAuthorizationService } from '../../session/terminal-authorization.service';
import { UserType } from '../../records/account.enums';
import type { SignedId } from '../../records/session.model';
import { imitatedPrinter } from './imitated-printer';

const STORE = LocalStorageNamespace.FAKE_TERMINAL;

/** Plays a shop terminal's host program in a plain browser. What a real host offers is never replaced. */
@Service()
export class FakeTerminalApiService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly injector = inject(EnvironmentInjector);
  private readonly localStorageService = inject(LocalStorageService);
  private readonly mappingSettingsService = inject(MappingSettingsService);

  constructor() {
    this.localStorageService.initialize(STORE);
  }

  initTerminalFakeApiIfNeeded(): void {
    const serialNumber = () => this.getTerminalName() ?? this.defaultName;
    const host: Partial<TerminalHost> = {
      TerminalSignedId: (token) => this.sign(token, serialNumber()),
      TerminalVersion: () => '0.0.1',
      TerminalPrinterWidth: () => 600,
      TerminalPrint: terminalHost.TerminalPrint ?? imitatedPrinter(this.injector),
      TerminalSave: (key, value) => {
        this.localStorageService.setValue(STORE, key, String(value));
        return true;
      },
      TerminalLoad: () => this.localStorageService.getValue<string>(STORE, 'palcedBetValue') ?? 0,
      // A device's identity is never made up where money is real.
      ...(environment.production ? {} : { TerminalSerialNumber: serialNumber }),
    };
    const missing = Object.entries(host).filter(([name]) => !terminalHost[name as keyof TerminalHost]);
    Object.assign(terminalHost, Object.fromEntries(missing));

    const session = this.authorizationService;
    if (session instanceof TerminalAuthorizationService) {
      session.canShowLoginButton = session.isLoggedIn.pipe(map((isLoggedIn) => !isLoggedIn));
      session.canShowLogoutButton = session.isLoggedIn.pipe(map((isLoggedIn) => !!isLoggedIn));
      session.autoLoginTerminalAfterLogout = false;
    }
    this.mappingSettingsService.disableInputs.set(false);
  }

  getTerminalName(): string | null {
    return this.localStorageService.getValue(STORE, 'terminalName');
  }

  keepTerminalDataInLocalStorage(terminalName: string, privateKey: string): void {
    this.localStorageService.setValue(STORE, 'terminalName', terminalName);
    this.localStorageService.setValue(STORE, 'privateKey', privateKey);
  }

  private get defaultName(): string {
    const session = this.authorizationService;
    const wanted = session instanceof TerminalAuthorizationService ? session.wantedUserType : undefined;
    return wanted === UserType.merchant ? 'default_pos' : 'default_terminal';
  }

  private async sign(token: string, name: string): Promise<SignedId> {
    const kept = this.localStorageService.getValue<string>(STORE, 'privateKey');
    return this.authorizationService.generateSignedId(token, name, kept ?? (await this.deviceKeyService.signingKey()));
  }
}
