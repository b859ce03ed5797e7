import { Service, computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { uuid } from '../../../../core/requests/uuid';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { PlayerSession } from '../../../../session/player-session';

/** What the result dialogs show. */
type PlacingResult =
  | { state: 'placed'; coupon: MyBet }
  | { state: 'rejected'; error: Partial<PlacingRefusal> }
  /** The sportsbook may have booked the coupon or not. */
  | { state: 'unknown' };

/** One press of a place button, until the player has seen what became of it. */
export interface Wish {
  /** The sportsbook books it once, however often it is sent. */
  readonly key: string;
  /** Mark of the player. */
  readonly player?: string;
  /** What was on the betslip: it leaves with a placed coupon, and nothing that was picked since. */
  readonly selections: readonly number[];
  /** Missing while the sportsbook is being asked. */
  readonly result?: PlacingResult;
}

const { PLACING } = LocalStorageNamespace;
const UNKNOWN = { state: 'unknown' } as const;
/** Missing on insecure pages and in old browsers: a wish of another run then counts as unknown at once. */
const hasLocks = 'locks' in navigator;
const lockOf = (key: string): string => `placing-${key}`;
/** On a shop's terminal hardly anybody comes back for an answer. */
const MOST_KEPT = 10;

/**
 * Remembers what players wished to place until they have seen the result: beyond a closed betslip, a logout, a restart.
 * All tabs share the wishes, so none places a coupon that another one has under way.
 */
@Service()
export class WishesService {
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly wishes = signal<readonly Wish[]>([]);
  /** By key, how to end it: wishes that this tab sends, or waits for another one to send. */
  private readonly sending = new Map<string, () => void>();

  /** The wish of the player who is here. There is one at a time. */
  readonly current = computed(() => this.wishes().find(({ player }) => player === this.session.mark()));

  constructor() {
    this.store.initialize(PLACING);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === PLACING)).subscribe(() => this.takeStored());
  }

  add(selections: readonly number[]): Wish {
    const wish = { key: uuid(), player: this.session.mark(), selections };
    this.sending.set(wish.key, holdLock(wish.key));
    this.keep((wishes) => [...wishes, wish].slice(-MOST_KEPT));
    return wish;
  }

  settle({ key }: Wish, result: PlacingResult): void {
    this.keep((wishes) => wishes.map((wish) => (wish.key === key ? { ...wish, result } : wish)));
    this.endSending(key);
  }

  /** The player knows. */
  remove({ key }: Wish): void {
    this.keep((wishes) => wishes.filter((wish) => wish.key !== key));
    this.endSending(key);
  }

  private keep(change: (wishes: readonly Wish[]) => readonly Wish[]): void {
    this.store.takeOver(PLACING);
    this.wishes.update(change);
    this.store.setValue(PLACING, 'wishes', this.wishes());
  }

  private takeStored(): void {
    const stored = this.store.getValue<Wish[]>(PLACING, 'wishes') ?? [];
    const isKnown = ({ key, result }: Wish) => hasLocks || !!result || this.sending.has(key);
    this.wishes.set(stored.map((wish) => (isKnown(wish) ? wish : { ...wish, result: UNKNOWN })));
    for (const { key, result } of this.wishes()) if (!result && !this.sending.has(key)) void this.awaitSender(key);
  }

  /**
   * The tab that sends the wish tells what became of it. When it has ended before, nobody sends it again: by now the
   * player may not want the bet any more.
   */
  private async awaitSender(key: string): Promise<void> {
    this.sending.set(key, () => undefined);
    await navigator.locks.request(lockOf(key), () => undefined).catch(() => undefined);
    this.sending.delete(key);
    this.store.takeOver(PLACING);
    const wish = this.wishes().find((one) => one.key === key);
    if (wish && !wish.result) this.settle(wish, UNKNOWN);
  }

  private endSending(key: string): void {
    this.sending.get(key)?.();
    this.sending.delete(key);
  }
}

/** Free again as soon as its tab has been closed, however that happened. */
function holdLock(key: string): () => void {
  let release = (): void => undefined;
  const isSent = new Promise<void>((resolve) => (release = resolve));
  if (hasLocks) navigator.locks.request(lockOf(key), () => isSent).catch(() => undefined);
  // The result has to reach the other tabs first.
  return () => setTimeout(release, 1_000);
}
