import { Service, computed, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, defer, first, map, of, repeat, retry, switchMap } from 'rxjs';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { COMMAND_LIMIT, type Outcome } from '../../core/requests/command';
import { backoff } from '../../core/requests/backoff';
import type { MyBet } from '../../records/my-bet.model';
import { unknownWords } from '../../session/commands';
import { UnreadNotices } from '../pending-operations/unread-notices.service';
import { type PendingOperation, PendingOperations } from '../pending-operations/pending-operations';
import { MyBetsService } from './my-bets.service';

type End = Outcome<MyBet>['state'];

/** How an early cash-out has ended, for a player who has left the coupon's page. */
export const CASH_OUT_NOTICES: Record<End, (id: number) => string> = {
  done: (id) => `Kupon numer ${id} został wypłacony przed czasem`,
  refused: (id) => `Kupon numer ${id} nie został wypłacony przed czasem`,
  unknown: (id) => unknownWords(`Sprawdź w „Moje zakłady”, czy kupon numer ${id} został wypłacony.`),
};

/** Shown on a coupon's page while nobody knows whether the coupon was paid. A button beside it checks again. */
export const MAY_BE_PAID = unknownWords('Kupon mógł zostać wypłacony.');

interface CashOut extends PendingOperation {
  readonly id: number;
  readonly uuid: string;
  readonly sentAt: number;
  readonly isAnswerLost: boolean;
}

const LOOK_AGAIN = 3_000;
/** After this many failed reads of the coupon, about a minute, the outcome of its cash-out counts as unknown. */
const MOST_FAILED_READS = 5;

/**
 * Remembers each early cash-out until its player knows how it has ended. If the answer is lost, the app looks the
 * outcome up, even after a restart. It never sends the cash-out again: by then the player may not want it any more.
 */
@Service()
export class CashOuts {
  private readonly client = inject(MyBetsService);
  private readonly notices = inject(UnreadNotices);
  private readonly pending = new PendingOperations<CashOut>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'cashOuts',
    isUnderWay: ({ isAnswerLost }) => !isAnswerLost,
    cutOff: { isAnswerLost: true },
  });

  constructor() {
    const unconfirmed = computed(() => this.pending.own().find(({ player, isAnswerLost }) => player && isAnswerLost), {
      equal: (one, other) => one?.key === other?.key,
    });
    toObservable(unconfirmed)
      .pipe(
        switchMap((cashOut) => (cashOut ? this.lookUp(cashOut).pipe(map((end) => ({ cashOut, end }))) : EMPTY)),
        takeUntilDestroyed(),
      )
      .subscribe(({ cashOut, end }) => this.tell(cashOut, end));
  }

  /** Whether the answer to this coupon's early cash-out is lost: the sportsbook may still be working on it. */
  isUnconfirmed({ id }: MyBet): boolean {
    return this.pending.own().some((cashOut) => cashOut.id === id && cashOut.isAnswerLost);
  }

  /** Remembers an early cash-out that is about to be sent. Returns a function that takes the cash-out's result. */
  begin({ id, uuid }: MyBet): (result: { state: End }) => void {
    // An earlier cash-out of the same coupon needs no look-up of its own: the new one's result covers both.
    for (const earlier of this.pending.own()) if (earlier.id === id) this.pending.remove(earlier);
    const cashOut = this.pending.add({ ...this.pending.begin(), id, uuid, sentAt: Date.now(), isAnswerLost: false });
    return ({ state }) => {
      // A refusal that comes after the player's logout hasn't been checked with the sportsbook: the coupon may be paid
      // all the same.
      const isSure = state === 'done' || (state === 'refused' && this.pending.isOwn(cashOut));
      if (isSure) this.tell(cashOut, state, true);
      else this.pending.change(cashOut, { isAnswerLost: true });
    };
  }

  private tell(cashOut: CashOut, end: End, isShown = false): void {
    this.pending.remove(cashOut);
    this.notices.add(cashOut, CASH_OUT_NOTICES[end](cashOut.id), isShown);
  }

  private lookUp({ uuid, sentAt }: CashOut): Observable<End> {
    return defer(() => this.client.findCashedOut(uuid)).pipe(
      retry({ count: MOST_FAILED_READS, delay: (_, attempt) => backoff(attempt) }),
      repeat({ delay: LOOK_AGAIN }),
      // Before the request's time limit has passed, an unpaid coupon proves nothing: the sportsbook may still be paying
      // it.
      first((found) => !!found || Math.abs(Date.now() - sentAt) > COMMAND_LIMIT),
      map((found): End => (found ? 'done' : 'refused')),
      catchError(() => of<End>('unknown')),
    );
  }
}
