import { Service, inject } from '@angular/core';
import { BehaviorSubject, Subject, defer, firstValueFrom, fromEvent, map, merge, retry, timer } from 'rxjs';
import { WebsocketService } from '../../core/live/websocket.service';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { Config } from '../../core/sportsbook/config';
import type { SignedDeposit } from '../../native/terminal-host';
import type { AcceptorTransactionsResponse } from '../../records/cash-acceptor.model';
import { readDeposits } from './deposit';

const ADDRESS = `${Config.BASE_URL}${Config.BASE_API_URL}cash/acceptor-transactions/`;
export const JSON_BODY = { headers: { 'Content-Type': 'application/json' } };
const LONGEST_WAIT = 30_000;
const TROUBLE = 2;

/** Reports deposits to the sportsbook, one report after the other, each until it is answered. */
@Service()
export class AcceptorTransactionsService {
  readonly data = new Subject<AcceptorTransactionsResponse>();
  /** False once a report has failed twice, until the next answer. */
  readonly isReachable = new BehaviorSubject(true);

  private readonly http = inject(HttpUserManagerService);
  private readonly opened$ = inject(WebsocketService).opened$;
  private queue: Promise<unknown> = Promise.resolve();

  sendTransactions(statuses: readonly SignedDeposit[]): Promise<AcceptorTransactionsResponse> {
    return this.inTurn(() => this.send(statuses));
  }

  /** Begins when all earlier reports are answered, and later ones wait for its end. */
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    const done = this.queue.then(work);
    this.queue = done.catch(() => undefined);
    return done;
  }

  /** 1 s, 2 s, 3 s …, and at once when the connection is back. */
  waitBeforeTry(attempt: number) {
    return merge(timer(Math.min(1000 * attempt, LONGEST_WAIT)), this.opened$, fromEvent(window, 'online'));
  }

  private async send(statuses: readonly SignedDeposit[]): Promise<AcceptorTransactionsResponse> {
    const unconfirmed = readDeposits(statuses)
      .filter((deposit) => deposit.server_confirmed === false)
      .map(({ signed }) => signed);
    const request = defer(() => this.http.putNow<AcceptorTransactionsResponse>(ADDRESS, unconfirmed, JSON_BODY)).pipe(
      map((answer) => {
        if (!Array.isArray(answer?.transactions)) throw new Error('The sportsbook has not answered the report');
        return answer;
      }),
      retry({
        delay: (_, attempt) => {
          if (attempt === TROUBLE) this.isReachable.next(false);
          console.debug(`retry send transaction no: ${attempt}`);
          return this.waitBeforeTry(attempt);
        },
      }),
    );
    const answer = await firstValueFrom(request);
    if (!this.isReachable.value) this.isReachable.next(true);
    this.data.next(answer);
    return answer;
  }
}
