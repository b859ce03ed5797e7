import { Service, inject } from '@angular/core';
import { BehaviorSubject, Subject, firstValueFrom, fromEvent, merge, timer } from 'rxjs';
import { WebsocketService } from '../../core/live/websocket.service';
import { Command, ifValid, outcome } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { Config } from '../../core/sportsbook/addresses';
import type { SignedDeposit } from '../../native/terminal-host';
import type { AcceptorTransactionsResponse } from '../../records/cash-acceptor.model';
import { readDeposits } from './deposit';

const ADDRESS = `${Config.BASE_URL}${Config.BASE_API_URL}cash/acceptor-transactions/`;
export const JSON_BODY = { headers: { 'Content-Type': 'application/json' } };
const LONGEST_WAIT = 30_000;
const RESPONSE_TIMEOUT = 15_000;
const TROUBLE = 2;

/** Reports inserted bank notes to the sportsbook, one report at a time. Each report is repeated until it succeeds. */
@Service()
export class AcceptorTransactionsService {
  readonly data = new Subject<AcceptorTransactionsResponse>();
  /** False after two failed attempts to report bank notes, until a report succeeds. */
  readonly isReachable = new BehaviorSubject(true);

  private readonly http = inject(HttpUserManagerService);
  private readonly opened$ = inject(WebsocketService).opened$;
  private queue: Promise<unknown> = Promise.resolve();

  sendTransactions(statuses: readonly SignedDeposit[]): Promise<AcceptorTransactionsResponse> {
    return this.inTurn(() => this.send(statuses));
  }

  /** Runs `work` after all earlier reports of bank notes. Later reports wait until `work` is done. */
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    const done = this.queue.then(work);
    this.queue = done.catch(() => undefined);
    return done;
  }

  /**
   * Waits 1 s, 2 s, 3 s … between attempts. These delays are shorter than those of `backoff()`, because a customer is
   * waiting for money.
   */
  waitBeforeTry(attempt: number) {
    return merge(timer(Math.min(1000 * attempt, LONGEST_WAIT)), this.opened$, fromEvent(window, 'online'));
  }

  private async send(statuses: readonly SignedDeposit[]): Promise<AcceptorTransactionsResponse> {
    const unconfirmed = readDeposits(statuses)
      .filter((deposit) => deposit.server_confirmed === false)
      .map(({ signed }) => signed);
    const { request } = this.http.put(ADDRESS, unconfirmed, JSON_BODY);
    const answer = await this.repeat(request);
    if (!this.isReachable.value) this.isReachable.next(true);
    this.data.next(answer);
    return answer;
  }

  private async repeat(request: Command['request']): Promise<AcceptorTransactionsResponse> {
    for (let attempt = 1; ; attempt++) {
      // Each attempt gets a new idempotency key. With the old key, the server would repeat its first response, and the
      // terminal's credit in that response may be outdated. No banknote can be booked twice, because each banknote has
      // its own id.
      const report = new Command(request, { read: ifValid(isAnswer), limit: RESPONSE_TIMEOUT, isSentOnce: true });
      const result = await firstValueFrom(outcome(report));
      if (result.state === 'done') return result.answer;
      if (attempt === TROUBLE) this.isReachable.next(false);
      console.debug(`retry send transaction no: ${attempt}`);
      await firstValueFrom(this.waitBeforeTry(attempt));
    }
  }
}

const isAnswer = (body: unknown): body is AcceptorTransactionsResponse =>
  Array.isArray((body as Partial<AcceptorTransactionsResponse> | null)?.transactions);
