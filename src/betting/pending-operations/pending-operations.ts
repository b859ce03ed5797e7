import { computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { type LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { uuid } from '../../core/requests/uuid';
import { PlayerSession } from '../../session/player-session';

/** A request that moves money, such as a bet or a payout. It is kept until its player knows how it has ended. */
export interface PendingOperation {
  /**
   * Unique key of the operation. Where it is sent as the idempotency key, the sportsbook carries out the operation only
   * once.
   */
  readonly key: string;
  /** Whose operation it is: the hash of the player's login. */
  readonly player?: string;
}

interface Rules<Entry> {
  readonly store: LocalStorageNamespace;
  readonly field: string;
  /** Whether a tab is working on the operation, and will store how it ends. */
  readonly isUnderWay: (operation: Entry) => boolean;
  /** The fields to change in an operation whose tab was closed before it had ended. */
  readonly cutOff: Partial<Entry>;
  readonly mostKept?: number;
}

/**
 * How many operations a service keeps, unless it sets `mostKept`: on a shop's terminal hardly anybody comes back for an
 * answer.
 */
const MOST_KEPT = 10;
/** Milliseconds until a change has reached the other tabs. */
const PROPAGATION_TIME = 1_000;
/**
 * Locks show whether the tab of an operation is still open. Insecure pages and old browsers have none: there an
 * operation of another tab counts as cut off at once.
 */
const hasLocks = 'locks' in navigator;

/**
 * Stores requests that move money until their players know how they have ended, even if the page is closed, the player
 * logs out or the device restarts. All tabs share them, and each player finds only his own. Services create their
 * `PendingOperations` in a field, as the constructor injects services.
 */
export class PendingOperations<Entry extends PendingOperation> {
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly all = signal<readonly Entry[]>([]);
  /** Functions that release the locks of the operations that this tab is working on, by the operations' keys. */
  private readonly locks = new Map<string, () => void>();
  /** Keys of operations that another tab is working on, or was until it closed. */
  private readonly watched = new Set<string>();

  /** The current player's operations, oldest first. */
  readonly own = computed(() => this.all().filter((operation) => this.isOwn(operation)));

  constructor(private readonly rules: Rules<Entry>) {
    this.store.initialize(rules.store);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === rules.store)).subscribe(() => this.takeStored());
  }

  /** Returns a new operation of the current player. It isn't stored yet. */
  begin(): PendingOperation {
    return { key: uuid(), player: this.session.playerHash() };
  }

  isOwn({ player }: PendingOperation): boolean {
    return player === this.session.playerHash();
  }

  /** The operation as it is at this moment, whichever tab has changed it. */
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
    this.store.setValue(store, field, this.all());
  }

  private takeStored(): void {
    const { store, field, cutOff } = this.rules;
    const stored = this.store.getValue<Entry[]>(store, field) ?? [];
    this.all.set(
      stored.map((operation) => (!hasLocks && this.isElsewhere(operation) ? { ...operation, ...cutOff } : operation)),
    );
    for (const operation of this.all())
      if (this.isElsewhere(operation) && !this.watched.has(operation.key)) void this.watch(operation);
  }

  private isElsewhere(operation: Entry): boolean {
    return this.rules.isUnderWay(operation) && !this.locks.has(operation.key);
  }

  private async watch(operation: PendingOperation): Promise<void> {
    this.watched.add(operation.key);
    await navigator.locks.request(lockOf(operation), () => undefined).catch(() => undefined);
    const left = this.find(operation);
    this.watched.delete(operation.key);
    if (left && this.isElsewhere(left)) this.change(left, this.rules.cutOff);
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
 * Shows the other tabs that this one is working on the operation. The lock is free again as soon as the tab has been
 * closed, however that happened.
 */
function holdLock(operation: PendingOperation): () => void {
  let release = (): void => undefined;
  const isDone = new Promise<void>((resolve) => (release = resolve));
  if (hasLocks) navigator.locks.request(lockOf(operation), () => isDone).catch(() => undefined);
  return () => setTimeout(release, PROPAGATION_TIME);
}
