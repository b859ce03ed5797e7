import { computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { type LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { uuid } from '../../core/requests/uuid';
import { PlayerSession } from '../../session/player-session';

/** A request that moves money, such as a bet or a payout, until its player knows how it has ended. */
export interface PendingOperation {
  /**
   * Tells the operation from all others. Where it is sent along as the idempotency key, the sportsbook acts only once
   * on it.
   */
  readonly key: string;
  /** Whose operation it is: the hash of the player's login. */
  readonly player?: string;
}

interface Rules<Entry> {
  readonly store: LocalStorageNamespace;
  readonly field: string;
  /** Whether a tab is working on the operation, and will write down how it ends. */
  readonly isUnderWay: (operation: Entry) => boolean;
  /** The fields that change in an operation when its tab was closed before the end. */
  readonly cutOff: Partial<Entry>;
  readonly mostKept?: number;
}

/**
 * How many operations a service keeps, unless it sets `mostKept`: on a shop's terminal hardly anybody comes back for an
 * answer.
 */
const MOST_KEPT = 10;
/** Milliseconds until the other tabs have heard of a change. */
const PROPAGATION_TIME = 1_000;
/**
 * Insecure pages and old browsers have no locks, which tell whether the tab of an operation is still open: there an
 * operation of another tab counts as cut off at once.
 */
const hasLocks = 'locks' in navigator;

/**
 * Remembers requests that move money until their player knows how they have ended: beyond the page, a logout, a
 * restart. All tabs share them, and each player finds only his own. A service makes its `PendingOperations` in a field,
 * as they inject services.
 */
export class PendingOperations<Entry extends PendingOperation> {
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly all = signal<readonly Entry[]>([]);
  /** How to release the locks of the operations that this tab is working on, by their keys. */
  private readonly locks = new Map<string, () => void>();
  /** Keys of operations that another tab is working on, or was until it closed. */
  private readonly watched = new Set<string>();

  /** Operations of whoever is here, the oldest first. */
  readonly own = computed(() => this.all().filter((operation) => this.isOwn(operation)));

  constructor(private readonly rules: Rules<Entry>) {
    this.store.initialize(rules.store);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === rules.store)).subscribe(() => this.takeStored());
  }

  /** A new operation of whoever is here. It isn't stored yet. */
  begin(): PendingOperation {
    return { key: uuid(), player: this.session.playerHash() };
  }

  isOwn({ player }: PendingOperation): boolean {
    return player === this.session.playerHash();
  }

  /** The operation as it is at this moment, whichever tab has changed it. */
  find({ key }: PendingOperation): Entry | undefined {
    this.store.takeOver(this.rules.store);
    return this.all().find((operation) => operation.key === key);
  }

  add(operation: Entry): Entry {
    this.follow(operation);
    this.keep((operations) => [...operations, operation].slice(-(this.rules.mostKept ?? MOST_KEPT)));
    return operation;
  }

  change(operation: PendingOperation, change: Partial<Entry>): void {
    const before = this.find(operation);
    if (!before) return this.letGo(operation);
    const now = { ...before, ...change };
    this.follow(now);
    this.keep((operations) => operations.map((one) => (one.key === operation.key ? now : one)));
  }

  remove(operation: PendingOperation): void {
    this.keep((operations) => operations.filter(({ key }) => key !== operation.key));
    this.letGo(operation);
  }

  private keep(change: (operations: readonly Entry[]) => readonly Entry[]): void {
    const { store, field } = this.rules;
    this.store.takeOver(store);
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

  private follow(operation: Entry): void {
    if (!this.rules.isUnderWay(operation)) this.letGo(operation);
    else if (!this.locks.has(operation.key)) this.locks.set(operation.key, holdLock(operation));
  }

  private letGo({ key }: PendingOperation): void {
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
