import { Service, inject } from '@angular/core';
import { installation } from '../environments/installation';
import { LocalStorageNamespace, LocalStorageService } from '../core/device/local-storage.service';
import { type RsaKeyPair, generateRsaKeyPair, publicKeyOf } from './rsa';

const BITS = 2048;
const STORE = LocalStorageNamespace.DEVICE_KEY;

/** The phone's own signing key. It is generated on first use and never leaves the device's credential storage. */
@Service()
export class DeviceKeyService {
  private readonly localStorageService = inject(LocalStorageService);
  private pair?: Promise<RsaKeyPair>;

  constructor() {
    this.localStorageService.initialize(STORE);
  }

  async publicKey(): Promise<string> {
    return (await this.ownPair()).publicKey;
  }

  /**
   * Returns the private key to sign with: normally the phone's own key. If the installation record contains a key, that
   * key is used until the sportsbook knows the phone's own key.
   */
  async signingKey(): Promise<string> {
    await this.localStorageService.readUnread(STORE);
    return (!this.isMapped && installation.deviceSigningKey) || (await this.ownPair()).privateKey;
  }

  /** Whether the sportsbook has confirmed that it knows the device's own key. */
  private get isMapped(): boolean {
    return !!this.localStorageService.getValue<boolean>(STORE, 'isMapped');
  }

  confirmMapping(): void {
    this.localStorageService.setValue(STORE, 'isMapped', true);
  }

  private ownPair(): Promise<RsaKeyPair> {
    this.pair ??= this.readOrMake().catch((error: unknown) => {
      this.pair = undefined;
      throw error;
    });
    return this.pair;
  }

  private async readOrMake(): Promise<RsaKeyPair> {
    await this.localStorageService.readUnread(STORE);
    const kept = this.localStorageService.getValue<string>(STORE, 'privateKey');
    if (kept) return { privateKey: kept, publicKey: await publicKeyOf(kept) };
    const made = await generateRsaKeyPair(BITS);
    this.localStorageService.setValue(STORE, 'privateKey', made.privateKey);
    return made;
  }
}
