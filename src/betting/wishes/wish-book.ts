import { computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { type LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { uuid } from '../../core/requests/uuid';
import { PlayerSession } from '../../session/player-session';

/** A request that moves money, such as a bet or a payout, until its player knows how it has ended. */
export interface Wish {
  /**
   * Tells the wish from all others. Where the key is sent along with the request, the sportsbook acts only once on it.
   */
  readonly key: string;
  /** Whose wish it is: a hash in place of the player's login. */
  readonly player?: string;
}

interface BookRules<Entry> {
  readonly store: LocalStorageNamespace;
  readonly field: string;
  /** Whether a tab is working on the wish, and will write down how it ends. */
  readonly isUnderWay: (wish: Entry) => boolean;
  /** The fields that change in a wish when its tab was closed before the wish had ended. */
  readonly cutOff: Partial<Entry>;
  readonly mostKept?: number;
}

/**
 * How many wishes a book keeps, unless its service sets `mostKept`: on a shop's terminal hardly anybody comes back for
 * an answer.
 */
const MOST_KEPT = 10;
/** Milliseconds until the other tabs have heard of a change in the book. */
const NEWS_TAKES = 1_000;
/**
 * Insecure pages and old browsers have no locks, which tell whether the tab of a wish is still open: there a wish of
 * another tab counts as cut off at once.
 */
const hasLocks = 'locks' in navigator;

/**
 * Remembers wishes, which are requests that move money, until their player knows how they have ended: beyond the page,
 * a logout, a restart. All tabs share a book, and each player finds only his own wishes in it. A service makes its book
 * in a field, as a book injects services.
 */
export class WishBook<Entry extends Wish> {
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly all = signal<readonly Entry[]>([]);
  /** Wishes that this tab is working on: their keys, and how to release their locks. */
  private readonly held = new Map<string, () => void>();
  /** Keys of wishes that another tab is working on, or was until it closed. */
  private readonly watched = new Set<string>();

  /** Wishes of whoever is here, the oldest first. */
  readonly own = computed(() => this.all().filter((wish) => this.isOwn(wish)));

  constructor(private readonly rules: BookRules<Entry>) {
    this.store.initialize(rules.store);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === rules.store)).subscribe(() => this.takeStored());
  }

  /** A new wish of whoever is here. It isn't in the book yet. */
  begin(): Wish {
    return { key: uuid(), player: this.session.mark() };
  }

  isOwn({ player }: Wish): boolean {
    return player === this.session.mark();
  }

  /** The wish as it is at this moment, whichever tab has changed it. */
  find({ key }: Wish): Entry | undefined {
    this.store.takeOver(this.rules.store);
    return this.all().find((wish) => wish.key === key);
  }

  add(wish: Entry): Entry {
    this.follow(wish);
    this.keep((wishes) => [...wishes, wish].slice(-(this.rules.mostKept ?? MOST_KEPT)));
    return wish;
  }

  change(wish: Wish, change: Partial<Entry>): void {
    const before = this.find(wish);
    if (!before) return this.letGo(wish);
    const now = { ...before, ...change };
    this.follow(now);
    this.keep((wishes) => wishes.map((one) => (one.key === wish.key ? now : one)));
  }

  remove(wish: Wish): void {
    this.keep((wishes) => wishes.filter(({ key }) => key !== wish.key));
    this.letGo(wish);
  }

  private keep(change: (wishes: readonly Entry[]) => readonly Entry[]): void {
    const { store, field } = this.rules;
    this.store.takeOver(store);
    this.all.update(change);
    this.store.setValue(store, field, this.all());
  }

  private takeStored(): void {
    const { store, field, cutOff } = this.rules;
    const stored = this.store.getValue<Entry[]>(store, field) ?? [];
    this.all.set(stored.map((wish) => (!hasLocks && this.isElsewhere(wish) ? { ...wish, ...cutOff } : wish)));
    for (const wish of this.all()) if (this.isElsewhere(wish) && !this.watched.has(wish.key)) void this.watch(wish);
  }

  private isElsewhere(wish: Entry): boolean {
    return this.rules.isUnderWay(wish) && !this.held.has(wish.key);
  }

  private async watch(wish: Wish): Promise<void> {
    this.watched.add(wish.key);
    await navigator.locks.request(lockOf(wish), () => undefined).catch(() => undefined);
    const left = this.find(wish);
    this.watched.delete(wish.key);
    if (left && this.isElsewhere(left)) this.change(left, this.rules.cutOff);
  }

  private follow(wish: Entry): void {
    if (!this.rules.isUnderWay(wish)) this.letGo(wish);
    else if (!this.held.has(wish.key)) this.held.set(wish.key, holdLock(wish));
  }

  private letGo({ key }: Wish): void {
    this.held.get(key)?.();
    this.held.delete(key);
  }
}

const lockOf = ({ key }: Wish): string => `wish-${key}`;

/**
 * Shows the other tabs that this one is working on the wish. The lock is free again as soon as the tab has been closed,
 * however that happened.
 */
function holdLock(wish: Wish): () => void {
  let release = (): void => undefined;
  const isDone = new Promise<void>((resolve) => (release = resolve));
  if (hasLocks) navigator.locks.request(lockOf(wish), () => isDone).catch(() => undefined);
  return () => setTimeout(release, NEWS_TAKES);
}
