import { computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { type LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { splitList } from '../../core/device/stored-list';
import { uuid } from '../../core/requests/uuid';
import { PlayerSession } from '../../session/player-session';

/** A request that moves money, such as a bet or a payout. It is stored until the player knows the result. */
export interface PendingOperation {
  /**
   * Unique key of the operation. If it is sent as the idempotency key, the sportsbook carries out the operation only
   * once.
   */
  readonly key: string;
  /** Identifies the player who started the operation: a hash of his login. */
  readonly player?: string;
}

interface Rules<Entry> {
  readonly store: LocalStorageNamespace;
  readonly field: string;
  /** Whether the app can read this stored operation. */
  readonly isReadable: (stored: unknown) => boolean;
  /** Whether a tab is still working on the operation. */
  readonly isUnderWay: (operation: Entry) => boolean;
  /** Fields to set if the tab was closed before the operation was finished. */
  readonly ifInterrupted: Partial<Entry>;
  readonly mostKept?: number;
}

/**
 * Maximum number of stored operations, unless `mostKept` is set. Customers of a terminal rarely come back, so their
 * operations would pile up.
 */
const MOST_KEPT = 10;
/** In ms: the longest time until a change reaches the other tabs. */
const PROPAGATION_TIME = 1_000;
/**
 * A tab locks the operation that it is working on, so that other tabs know it is still in progress. Http pages and old
 * browsers have no locks. There, another tab's operation counts as interrupted at once.
 */
const hasLocks = 'locks' in navigator;

/**
 * Requests that move money. Each one is stored until its player knows the result, even after a restart, and no other
 * player sees it.
 */
export class PendingOperations<Entry extends PendingOperation> {
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly all = signal<readonly Entry[]>([]);
  /** Functions that release the locks of this tab's operations, by operation key. */
  private readonly locks = new Map<string, () => void>();
  /** Keys of other tabs' operations. This tab is waiting for their locks to be released. */
  private readonly watched = new Set<string>();

  /** The current player's operations, oldest first. */
  readonly own = computed(() => this.all().filter((operation) => this.isOwn(operation)));

  constructor(private readonly rules: Rules<Entry>) {
    this.store.initialize(rules.store);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === rules.store)).subscribe(() => this.takeStored());
  }

  /** Creates a new operation for the current player, but doesn't store it yet. */
  begin(): PendingOperation {
    return { key: uuid(), player: this.session.playerHash() };
  }

  isOwn({ player }: PendingOperation): boolean {
    return player === this.session.playerHash();
  }

  /** Returns the latest version of the operation, including changes by other tabs. */
  find({ key }: PendingOperation): Entry | undefined {
    this.store.syncFromOtherTabs(this.rules.store);
    return this.all().find((operation) => operation.key === key);
  }

  add(operation: Entry): Entry {
    this.updateLock(operation);
    this.keep((operations) => [...operations, operation].slice(-(this.rules.mostKept ?? MOST_KEPT)));
    return operation;
  }

  change(operation: PendingOperation, change: Partial<Entry>): void {
    const before = this.find(operation);
    if (!before) return this.releaseLock(operation);
    const now = { ...before, ...change };
    this.updateLock(now);
    this.keep((operations) => operations.map((one) => (one.key === operation.key ? now : one)));
  }

  remove(operation: PendingOperation): void {
    this.keep((operations) => operations.filter(({ key }) => key !== operation.key));
    this.releaseLock(operation);
  }

  private keep(change: (operations: readonly Entry[]) => readonly Entry[]): void {
    const { store, field } = this.rules;
    this.store.syncFromOtherTabs(store);
    this.all.update(change);
    const [, unreadable] = this.readStored();
    this.store.setValue(store, field, [...unreadable, ...this.all()]);
  }

  private takeStored(): void {
    const { ifInterrupted } = this.rules;
    const [stored] = this.readStored();
    this.all.set(
      stored.map((operation) =>
        !hasLocks && this.isElsewhere(operation) ? { ...operation, ...ifInterrupted } : operation,
      ),
    );
    for (const operation of this.all())
      if (this.isElsewhere(operation) && !this.watched.has(operation.key)) void this.watch(operation);
  }

  private readStored(): [Entry[], unknown[]] {
    const { store, field, isReadable } = this.rules;
    return splitList(this.store.getValue(store, field), isReadable);
  }

  private isElsewhere(operation: Entry): boolean {
    return this.rules.isUnderWay(operation) && !this.locks.has(operation.key);
  }

  private async watch(operation: PendingOperation): Promise<void> {
    this.watched.add(operation.key);
    await navigator.locks.request(lockOf(operation), () => undefined).catch(() => undefined);
    const left = this.find(operation);
    this.watched.delete(operation.key);
    if (left && this.isElsewhere(left)) this.change(left, this.rules.ifInterrupted);
  }

  private updateLock(operation: Entry): void {
    if (!this.rules.isUnderWay(operation)) this.releaseLock(operation);
    else if (!this.locks.has(operation.key)) this.locks.set(operation.key, holdLock(operation));
  }

  private releaseLock({ key }: PendingOperation): void {
    this.locks.get(key)?.();
    this.locks.delete(key);
  }
}

const lockOf = ({ key }: PendingOperation): string => `wish-${key}`;

/**
 * Locks the operation while this tab is working on it. The browser also releases the lock when the tab is closed.
 * Returns a function that releases the lock.
 */
function holdLock(operation: PendingOperation): () => void {
  let release = (): void => undefined;
  const isDone = new Promise<void>((resolve) => (release = resolve));
  if (hasLocks) navigator.locks.request(lockOf(operation), () => isDone).catch(() => undefined);
  return () => setTimeout(release, PROPAGATION_TIME);
}
