import { Service } from '@angular/core';
import { Subject, fromEvent, merge } from 'rxjs';
import { config } from '../../environments/config';
import { native } from '../../native/bridge';
import { AppType } from '../../records/app.enums';
import { browserDatabase } from './browser-database';
import { browserVault } from './browser-vault';
import { plainStorage } from './plain-storage';

export const LocalStorageNamespace = {
  BETSLIP: 'betslip',
  BETSLIP_PLAYER: 'betslip-player',
  PLACING: 'placing',
  BONUS: 'bonus',
  BETSLIP_SETTINGS: 'betslip-settings',
  MARKET_SELECTIONS: 'market-selections',
  LOGIN_MOBILE: 'login-mobile',
  SINGLE_MATCH: 'single-match',
  FAKE_TERMINAL: 'fake-terminal',
  DEVICE_KEY: 'device-key',
  PRINTED_COUPONS: 'printed-coupons',
  PAYOUTS: 'payouts',
  OPENED_COUPONS: 'opened-coupons',
} as const;
export type LocalStorageNamespace = (typeof LocalStorageNamespace)[keyof typeof LocalStorageNamespace];

type StoreRecord = Record<string, unknown>;

/**
 * The data that the app stores on the device, as named JSON records. Passwords and keys are kept in the device's
 * credential storage, never in plain text.
 */
@Service()
export class LocalStorageService {
  readonly localStorageChanged = new Subject<LocalStorageNamespace>();
  /**
   * Emits the name of a store whose record was replaced from elsewhere, such as by another tab. Code that holds a copy
   * must read it again.
   */
  readonly replaced = new Subject<LocalStorageNamespace>();

  private readonly records = new Map<LocalStorageNamespace, StoreRecord>();
  /**
   * Each store's text as this tab last read or wrote it. If the browser has a different text, another tab has written
   * it.
   */
  private readonly texts = new Map<LocalStorageNamespace, string | null>();
  /**
   * Changed stores that aren't saved yet. They are saved together a moment later: one tap on the betslip often changes
   * a store several times, and writing is slow.
   */
  private readonly unwritten = new Set<LocalStorageNamespace>();
  /** Texts of the secure stores, as last written; without a credential storage they live only here. */
  private readonly secrets = new Map<LocalStorageNamespace, string>();

  constructor() {
    addEventListener('pagehide', () => this.saveAll());
    // A suspended tab may be shown again before the browser reports what other tabs have written.
    merge(fromEvent(window, 'storage'), fromEvent(document, 'visibilitychange')).subscribe(() => {
      for (const store of this.records.keys()) this.syncFromOtherTabs(store);
    });
  }

  /** Awaited at the app's start, so that the secret stores can be initialised and read synchronously afterwards. */
  async loadSecureStores(): Promise<void> {
    for (const store of SECRET_STORES) {
      const text = await credentialsFor(store)
        ?.read(store)
        .catch(() => null);
      if (text) this.secrets.set(store, text);
    }
  }

  /** Awaited at the app's start: restores what a terminal had written just before its power was cut. */
  async loadDiskCopies(): Promise<void> {
    await Promise.all(
      COPIED_STORES.map(async (store) => {
        const copy = await diskCopies.get<StoreRecord>(store).catch(() => undefined);
        if (!copy || serialOf(copy) <= serialOf(this.getLocalStorage(store))) return;
        plainStorage.write(store, JSON.stringify(copy));
        this.syncFromOtherTabs(store);
      }),
    );
  }

  /** Loads a store, once per run. Afterwards it is updated when another tab writes to it. */
  initialize(store: LocalStorageNamespace): void {
    if (!this.records.has(store)) this.load(store);
  }

  /**
   * Reads what another tab has written, without waiting for the browser's `storage` event. Returns true if there was a
   * change.
   */
  syncFromOtherTabs(store: LocalStorageNamespace): boolean {
    if (isSecret(store) || this.unwritten.has(store)) return false;
    const text = plainStorage.read(store);
    // A missing text isn't a change. It means that the storage is full, as no tab removes a store's text on purpose.
    if (text === null || text === this.texts.get(store)) return false;
    this.load(store);
    this.replaced.next(store);
    return true;
  }

  /** Replaces a record and notifies the code that holds a copy of the old one. */
  replace(store: LocalStorageNamespace, record: StoreRecord): void {
    this.updateLocalStorage(store, record);
    this.replaced.next(store);
  }

  /** Returns null for every falsy value. */
  getValue<T>(store: LocalStorageNamespace, field: string): T | null {
    return (this.recordOf(store)[field] as T) || null;
  }

  setValue(store: LocalStorageNamespace, field: string, value: unknown): void {
    this.updateLocalStorage(store, { ...this.recordOf(store), [field]: value });
  }

  clearLocalStorage(store: LocalStorageNamespace): void {
    this.updateLocalStorage(store, {});
  }

  updateLocalStorage(store: LocalStorageNamespace, record: StoreRecord): void {
    this.records.set(store, record);
    this.localStorageChanged.next(store);
    if (isSecret(store)) {
      this.save(store);
      return;
    }
    // A hidden tab saves at once: the browser may delay its timers by up to a minute, and the visible tab works on
    // meanwhile.
    if (this.unwritten.size === 0) (document.hidden ? queueMicrotask : setTimeout)(() => this.saveAll());
    this.unwritten.add(store);
  }

  getLocalStorage(store: LocalStorageNamespace): StoreRecord {
    if (this.unwritten.has(store)) this.save(store);
    const text = isSecret(store) ? this.secrets.get(store) : plainStorage.read(store);
    try {
      return (JSON.parse(text ?? '{}') as StoreRecord | null) ?? {};
    } catch {
      return {};
    }
  }

  private load(store: LocalStorageNamespace): void {
    this.records.set(store, this.getLocalStorage(store));
    if (!isSecret(store)) this.texts.set(store, plainStorage.read(store));
  }

  private recordOf(store: LocalStorageNamespace): StoreRecord {
    const record = this.records.get(store);
    if (!record) throw new Error(`store "${store}" is not initialised`);
    return record;
  }

  private saveAll(): void {
    this.unwritten.forEach((store) => this.save(store));
  }

  private save(store: LocalStorageNamespace): void {
    this.unwritten.delete(store);
    const record = this.recordOf(store);
    this.write(store, JSON.stringify(COPIED_STORES.includes(store) ? this.copyToDisk(store, record) : record));
  }

  /**
   * Copies a record to disk and returns it with its serial number. The number comes from the clock, so it is higher
   * than all earlier ones, even if the last copy couldn't be read at the start.
   */
  private copyToDisk(store: LocalStorageNamespace, record: StoreRecord): StoreRecord {
    const numbered = { ...record, serial: Math.max(Date.now(), serialOf(this.getLocalStorage(store)) + 1) };
    diskCopies.put(store, numbered).catch(() => console.error(`cannot copy the store "${store}"`));
    return numbered;
  }

  private write(store: LocalStorageNamespace, text: string): void {
    if (!isSecret(store)) {
      this.texts.set(store, text);
      plainStorage.write(store, text);
      return;
    }
    this.secrets.set(store, text);
    credentialsFor(store)
      ?.write(store, text)
      .catch(() => console.error(`cannot keep the store "${store}"`));
  }
}

/**
 * Stores that represent money are copied to disk at once: the browser writes its own storage up to a minute late, and
 * terminals get unplugged.
 */
const COPIED_STORES: readonly LocalStorageNamespace[] =
  config.app === AppType.terminal
    ? [LocalStorageNamespace.PAYOUTS, LocalStorageNamespace.PLACING, LocalStorageNamespace.PRINTED_COUPONS]
    : [];
const diskCopies = browserDatabase('copies');
const serialOf = (record: StoreRecord): number => Number(record['serial']) || 0;

const SECRET_STORES: readonly LocalStorageNamespace[] = [
  LocalStorageNamespace.LOGIN_MOBILE,
  LocalStorageNamespace.DEVICE_KEY,
];
/**
 * A terminal that is tried out in a browser has no credential storage. It keeps its device key in the browser's vault,
 * so that it remains the device that was mapped.
 */
const credentialsFor = (store: LocalStorageNamespace) =>
  native.credentials ??
  (config.app === AppType.terminal && store === LocalStorageNamespace.DEVICE_KEY ? browserVault : undefined);
const isSecret = (store: LocalStorageNamespace): boolean => SECRET_STORES.includes(store);
