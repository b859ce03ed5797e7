import { Service, computed, inject, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { uuid } from '../../../../core/requests/uuid';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { PlayerSession } from '../../../../session/player-session';

/** What the result dialogs show. */
export type PlacingResult =
  | { state: 'placed'; coupon: MyBet }
  | { state: 'rejected'; error: Partial<PlacingRefusal> }
  /** The sportsbook may have booked the coupon or not. */
  | { state: 'unknown' };

/** One press of a place button, until the player has seen what became of it. */
export interface Wish {
  /** The sportsbook books it once, however often it is sent. */
  readonly key: string;
  readonly player?: string;
  /** What was on the betslip: it leaves with a placed coupon, and nothing that was picked since. */
  readonly selections: readonly number[];
  /** Missing while the sportsbook is being asked. */
  readonly result?: PlacingResult;
}

const { PLACING } = LocalStorageNamespace;
/** On a shop's terminal hardly anybody comes back for an answer. */
const MOST_KEPT = 10;

/** Remembers what players wished to place until they have seen the result: beyond a closed betslip, a logout, a restart. */
@Service()
export class WishesService {
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly wishes = signal<readonly Wish[]>([]);

  /** The wish of the player who is here. There is one at a time. */
  readonly current = computed(() => this.wishes().find(({ player }) => player === this.session.player()));

  constructor() {
    this.store.initialize(PLACING);
    const stored = this.store.getValue<Wish[]>(PLACING, 'wishes') ?? [];
    // The app ended before the answer came. By now the player may not want the bet any more, so it isn't sent again.
    this.wishes.set(stored.map((wish) => ({ ...wish, result: wish.result ?? { state: 'unknown' } })));
  }

  add(selections: readonly number[]): Wish {
    const wish = { key: uuid(), player: this.session.player(), selections };
    this.keep([...this.wishes(), wish].slice(-MOST_KEPT));
    return wish;
  }

  settle({ key }: Wish, result: PlacingResult): void {
    this.keep(this.wishes().map((wish) => (wish.key === key ? { ...wish, result } : wish)));
  }

  /** The player knows. */
  remove({ key }: Wish): void {
    this.keep(this.wishes().filter((wish) => wish.key !== key));
  }

  private keep(wishes: readonly Wish[]): void {
    this.wishes.set(wishes);
    this.store.setValue(PLACING, 'wishes', wishes);
  }
}
