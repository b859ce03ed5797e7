import { Service, computed, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, defer, first, map, of, repeat, retry, switchMap } from 'rxjs';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { COMMAND_LIMIT, type Outcome } from '../../core/requests/command';
import { patience } from '../../core/requests/patience';
import type { MyBet } from '../../records/my-bet.model';
import { unknownWords } from '../../session/commands';
import { KeptNotices } from '../wishes/kept-notices.service';
import { type Wish, WishBook } from '../wishes/wish-book';
import { MyBetsService } from './my-bets.service';

type End = Outcome<MyBet>['state'];

/** How an early cash-out has ended, for a player who has left the coupon's page. */
export const CASH_OUT_NOTICES: Record<End, (id: number) => string> = {
  done: (id) => `Kupon numer ${id} został wypłacony przed czasem`,
  refused: (id) => `Kupon numer ${id} nie został wypłacony przed czasem`,
  unknown: (id) => unknownWords(`Sprawdź w „Moje zakłady”, czy kupon numer ${id} został wypłacony.`),
};

/** Words on a coupon's page while nobody knows whether the coupon was paid. A button beside them asks again. */
export const MAY_BE_PAID = unknownWords('Kupon mógł zostać wypłacony.');

interface CashOut extends Wish {
  readonly id: number;
  readonly uuid: string;
  readonly sentAt: number;
  readonly isAnswerLost: boolean;
}

const LOOK_AGAIN = 3_000;
/** After so many failed reads of the coupon, about a minute, its cash-out counts as unknown. */
const MOST_FAILED_READS = 5;

/**
 * Remembers each early cash-out until its player knows how it has ended. One whose answer is lost is looked up, after a
 * restart too, and never sent again: by now the player may not want it any more.
 */
@Service()
export class CashOuts {
  private readonly client = inject(MyBetsService);
  private readonly notices = inject(KeptNotices);
  private readonly book = new WishBook<CashOut>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'cashOuts',
    isUnderWay: ({ isAnswerLost }) => !isAnswerLost,
    cutOff: { isAnswerLost: true },
  });

  constructor() {
    const lost = computed(() => this.book.own().find(({ player, isAnswerLost }) => player && isAnswerLost), {
      equal: (one, other) => one?.key === other?.key,
    });
    toObservable(lost)
      .pipe(
        switchMap((wish) => (wish ? this.lookUp(wish).pipe(map((end) => ({ wish, end }))) : EMPTY)),
        takeUntilDestroyed(),
      )
      .subscribe(({ wish, end }) => this.tell(wish, end));
  }

  /** Whether the answer to this coupon's early cash-out is lost: the sportsbook may still be working on it. */
  isLost({ id }: MyBet): boolean {
    return this.book.own().some((wish) => wish.id === id && wish.isAnswerLost);
  }

  /** Remembers an early cash-out that is about to be sent. Gives a function that takes the cash-out's result. */
  begin({ id, uuid }: MyBet): (result: { state: End }) => void {
    // An earlier cash-out of the same coupon needs no look-up of its own: the new one's result speaks for it, too.
    for (const earlier of this.book.own()) if (earlier.id === id) this.book.remove(earlier);
    const wish = this.book.add({ ...this.book.begin(), id, uuid, sentAt: Date.now(), isAnswerLost: false });
    return ({ state }) => {
      // A refusal that comes after the player's logout hasn't been checked with the sportsbook: the coupon may be paid
      // all the same.
      const isSure = state === 'done' || (state === 'refused' && this.book.isOwn(wish));
      if (isSure) this.tell(wish, state, true);
      else this.book.change(wish, { isAnswerLost: true });
    };
  }

  private tell(wish: CashOut, end: End, isShown = false): void {
    this.book.remove(wish);
    this.notices.add(wish, CASH_OUT_NOTICES[end](wish.id), isShown);
  }

  private lookUp({ uuid, sentAt }: CashOut): Observable<End> {
    return defer(() => this.client.findCashedOut(uuid)).pipe(
      retry({ count: MOST_FAILED_READS, delay: (_, attempt) => patience(attempt) }),
      repeat({ delay: LOOK_AGAIN }),
      // Until the request's time limit, a coupon that reads as unpaid proves nothing: the sportsbook may still be
      // paying it.
      first((found) => !!found || Math.abs(Date.now() - sentAt) > COMMAND_LIMIT),
      map((found): End => (found ? 'done' : 'refused')),
      catchError(() => of<End>('unknown')),
    );
  }
}
