import { Service } from '@angular/core';
import { Subject, defer, firstValueFrom, fromEvent, merge, retry } from 'rxjs';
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

/** Milliseconds until the app tries again to read a secret store. */
const NEXT_TRY = 1_000;
/** Milliseconds that a terminal's start waits for the copies on disk. After a power cut, disks are slow. */
const LONGEST_START = 15_000;
/** Milliseconds that printing and payouts wait for the disk. A damaged database may never respond. */
const LONGEST_COPY = 5_000;

/**
 * Stores the app's data on the device, as named JSON objects. Stores with passwords or keys are kept in the device's
 * credential storage, never in plain text.
 */
@Service()
export class LocalStorageService {
  readonly localStorageChanged = new Subject<LocalStorageNamespace>();
  /**
   * Emits the name of a store whose data was replaced, for example by another tab. Code that holds a copy of the
   * store's data must then read the data again.
   */
  readonly replaced = new Subject<LocalStorageNamespace>();

  private readonly records = new Map<LocalStorageNamespace, StoreRecord>();
  /**
   * The JSON text of each store, as this tab last read or wrote it. If the browser has a different text, another tab
   * has written it.
   */
  private readonly texts = new Map<LocalStorageNamespace, string | null>();
  /**
   * Changed stores that aren't saved yet. They are saved together a moment later, because saving is slow and one tap
   * often changes a store several times.
   */
  private readonly unwritten = new Set<LocalStorageNamespace>();
  /**
   * JSON texts of the secret stores. If the device has no credential storage, they exist only here and are lost when
   * the app closes.
   */
  private readonly secrets = new Map<LocalStorageNamespace, string>();
  /** Secret stores that the device couldn't read. It may still hold a key or a PIN there. */
  private readonly unread = new Set<LocalStorageNamespace>();
  /** Resolves when all copies so far are on disk. */
  private copying: Promise<unknown> = Promise.resolve();

  constructor() {
    addEventListener('pagehide', () => this.saveAll());
    // A suspended tab may receive the `storage` event late. So it also looks for changes when it becomes visible.
    merge(fromEvent(window, 'storage'), fromEvent(document, 'visibilitychange')).subscribe(() => {
      for (const store of this.records.keys()) this.syncFromOtherTabs(store);
    });
  }

  /** Reads the secret stores when the app starts. After that, they can be used synchronously. */
  async loadSecureStores(): Promise<void> {
    for (const store of SECRET_STORES) {
      this.unread.add(store);
      await this.readUnread(store).catch((error: unknown) => console.error(`cannot read the store "${store}"`, error));
    }
  }

  /**
   * Reads a secret store that couldn't be read when the app started. Rejects if that fails again. Call this before you
   * replace something that may be in the store.
   */
  async readUnread(store: LocalStorageNamespace): Promise<void> {
    if (!this.unread.has(store)) return;
    const read = defer(async () => credentialsFor(store)?.read(store));
    const text = await firstValueFrom(read.pipe(retry({ count: 1, delay: NEXT_TRY })));
    this.unread.delete(store);
    if (text) this.secrets.set(store, text);
    if (this.records.has(store)) this.load(store);
  }

  /**
   * Restores copies that are newer than the local storage: a terminal's power may have been cut before the browser
   * wrote its local storage to disk.
   */
  async loadDiskCopies(): Promise<void> {
    await Promise.all(
      COPIED_STORES.map(async (store) => {
        const copy = await diskCopies.get<StoreRecord>(store, LONGEST_START).catch(() => undefined);
        if (!copy || serialOf(copy) <= serialOf(this.getLocalStorage(store))) return;
        plainStorage.write(store, JSON.stringify(copy));
        this.syncFromOtherTabs(store);
      }),
    );
  }

  /**
   * Resolves when a terminal has copied everything to disk. Call this before a payout is requested, because a power cut
   * would lose its idempotency key. Call this also before the host prints: until the paper is out, the page may stand
   * still and copy nothing.
   */
  async untilOnDisk(): Promise<void> {
    this.saveAll();
    await Promise.race([this.copying, new Promise((resolve) => setTimeout(resolve, LONGEST_COPY))]);
  }

  /** Loads a store if it isn't loaded yet. Call this before using the store. */
  initialize(store: LocalStorageNamespace): void {
    if (!this.records.has(store)) this.load(store);
  }

  /**
   * Loads a store again if another tab has changed it, without waiting for the browser's `storage` event. Returns true
   * if there was a change.
   */
  syncFromOtherTabs(store: LocalStorageNamespace): boolean {
    if (isSecret(store) || this.unwritten.has(store)) return false;
    const text = plainStorage.read(store);
    // If the text is missing, another tab had no room to save it. This tab then keeps its own data, so that the player
    // doesn't lose his bets or vouchers.
    if (text === null || text === this.texts.get(store)) return false;
    this.load(store);
    this.replaced.next(store);
    return true;
  }

  /** Replaces a store's data and notifies the code that holds a copy of them. */
  replace(store: LocalStorageNamespace, record: StoreRecord): void {
    this.updateLocalStorage(store, record);
    this.replaced.next(store);
  }

  /** Returns null instead of 0, false or an empty text. */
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
    // A hidden tab saves without a timer. The browser may delay its timers by a minute, and until then the visible tab
    // would use outdated data.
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
   * Copies a store to disk and returns its data with a new serial number. The number is based on the clock, so it rises
   * even if the last copy couldn't be read.
   */
  private copyToDisk(store: LocalStorageNamespace, record: StoreRecord): StoreRecord {
    const numbered = { ...record, serial: Math.max(Date.now(), serialOf(this.getLocalStorage(store)) + 1) };
    const copied = diskCopies.put(store, numbered).catch(() => console.error(`cannot copy the store "${store}"`));
    this.copying = Promise.all([this.copying, copied]);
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
 * The stores that concern money. Terminals copy them to disk at once, because the browser may save its own storage a
 * minute late, and terminals get unplugged.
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
 * Where a store's secrets are kept. A terminal in an ordinary browser has no credential storage, so `browserVault`
 * keeps its device key. Without that key, the terminal would have to be mapped again.
 */
const credentialsFor = (store: LocalStorageNamespace) =>
  native.credentials ??
  (config.app === AppType.terminal && store === LocalStorageNamespace.DEVICE_KEY ? browserVault : undefined);
const isSecret = (store: LocalStorageNamespace): boolean => SECRET_STORES.includes(store);
