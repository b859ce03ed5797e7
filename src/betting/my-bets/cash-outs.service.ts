import { Service, computed, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, defer, first, map, of, repeat, retry, switchMap } from 'rxjs';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { hasFields } from '../../core/device/stored-list';
import { COMMAND_TIMEOUT, type Outcome } from '../../core/requests/command';
import { backoff } from '../../core/requests/backoff';
import type { MyBet } from '../../records/my-bet.model';
import { unknownOutcomeMessage } from '../../session/commands';
import { UnreadNotices } from '../pending-operations/unread-notices.service';
import { type PendingOperation, PendingOperations } from '../pending-operations/pending-operations';
import { MyBetsService } from './my-bets.service';

type End = Outcome<MyBet>['state'];

/** Messages about the outcome of an early cash-out, for a player who has left the coupon's page. */
export const CASH_OUT_NOTICES: Record<End, (id: number) => string> = {
  done: (id) => `Kupon numer ${id} został wypłacony przed czasem`,
  refused: (id) => `Kupon numer ${id} nie został wypłacony przed czasem`,
  unknown: (id) => unknownOutcomeMessage(`Sprawdź w „Moje zakłady”, czy kupon numer ${id} został wypłacony.`),
};

/**
 * Shown on a coupon's page while it is unknown whether the coupon was paid. A button next to this message checks again.
 */
export const MAY_BE_PAID = unknownOutcomeMessage('Kupon mógł zostać wypłacony.');

interface CashOut extends PendingOperation {
  readonly id: number;
  readonly uuid: string;
  readonly sentAt: number;
  readonly isAnswerLost: boolean;
}

const LOOK_AGAIN = 3_000;
/**
 * How many reads of the coupon may fail before the outcome of its cash-out counts as unknown. These retries take about
 * a minute.
 */
const MOST_FAILED_READS = 5;

/**
 * Remembers each early cash-out until the player knows its outcome. If the response was lost, this service only checks
 * whether the coupon was paid. Sending the cash-out again is left to the player, who may have changed his mind.
 */
@Service()
export class CashOuts {
  private readonly client = inject(MyBetsService);
  private readonly notices = inject(UnreadNotices);
  private readonly pending = new PendingOperations<CashOut>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'cashOuts',
    isReadable: hasFields('key', 'id', 'uuid'),
    isUnderWay: ({ isAnswerLost }) => !isAnswerLost,
    ifInterrupted: { isAnswerLost: true },
  });

  constructor() {
    const unconfirmed = computed(() => this.pending.own().find(({ player, isAnswerLost }) => player && isAnswerLost), {
      equal: (one, other) => one?.key === other?.key,
    });
    toObservable(unconfirmed)
      .pipe(
        switchMap((cashOut) => (cashOut ? this.checkOutcome(cashOut).pipe(map((end) => ({ cashOut, end }))) : EMPTY)),
        takeUntilDestroyed(),
      )
      .subscribe(({ cashOut, end }) => this.tell(cashOut, end));
  }

  /**
   * Whether the response to this coupon's early cash-out was lost. The sportsbook may still be processing the cash-out.
   */
  isUnconfirmed({ id }: MyBet): boolean {
    return this.pending.own().some((cashOut) => cashOut.id === id && cashOut.isAnswerLost);
  }

  /** Call this before sending an early cash-out. Pass the cash-out's result to the returned function. */
  begin({ id, uuid }: MyBet): (result: { state: End }) => void {
    // Forgets this coupon's earlier cash-outs, whose outcome is unknown. The result of the new cash-out settles them,
    // too.
    for (const earlier of this.pending.own()) if (earlier.id === id) this.pending.remove(earlier);
    const cashOut = this.pending.add({ ...this.pending.begin(), id, uuid, sentAt: Date.now(), isAnswerLost: false });
    return ({ state }) => {
      // A refused cash-out may have succeeded, because the browser may have sent it twice. If the player is still
      // logged in, the app has already ruled this out. If he has logged out, the app checks the coupon at his next
      // login.
      const isSure = state === 'done' || (state === 'refused' && this.pending.isOwn(cashOut));
      if (isSure) this.tell(cashOut, state, true);
      else this.pending.change(cashOut, { isAnswerLost: true });
    };
  }

  private tell(cashOut: CashOut, end: End, isShown = false): void {
    this.pending.remove(cashOut);
    this.notices.add(cashOut, CASH_OUT_NOTICES[end](cashOut.id), isShown);
  }

  private checkOutcome({ uuid, sentAt }: CashOut): Observable<End> {
    return defer(() => this.client.findCashedOut(uuid)).pipe(
      retry({ count: MOST_FAILED_READS, delay: (_, attempt) => backoff(attempt) }),
      repeat({ delay: LOOK_AGAIN }),
      // The sportsbook may pay the coupon until the request's time limit has passed. After that, an unpaid coupon means
      // that the cash-out was refused.
      first((found) => !!found || Math.abs(Date.now() - sentAt) > COMMAND_TIMEOUT),
      map((found): End => (found ? 'done' : 'refused')),
      catchError(() => of<End>('unknown')),
    );
  }
}
