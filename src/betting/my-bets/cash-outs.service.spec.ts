import { TestBed } from '@angular/core/testing';
import { type Observable, of, throwError } from 'rxjs';
import { READING_TIME, SnackbarService } from '../../core/messages/snackbar.service';
import type { MyBet } from '../../records/my-bet.model';
import { PlayerSession } from '../../session/player-session';
import { CashOuts } from './cash-outs.service';
import { coupon } from './my-bets.fixture';
import { MyBetsService } from './my-bets.service';

let told: string[];
let onRecord: () => Observable<MyBet | undefined>;

async function pass(ms: number): Promise<void> {
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
}

/** The app ends, with all that it was waiting for, and begins anew. */
async function start(player: string): Promise<CashOuts> {
  dispatchEvent(new Event('pagehide'));
  vi.clearAllTimers();
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: MyBetsService, useValue: { findCashedOut: () => onRecord() } },
      { provide: SnackbarService, useValue: { show: ({ content }: { content: string }) => told.push(content) } },
    ],
  });
  TestBed.inject(PlayerSession).change(player);
  const cashOuts = TestBed.inject(CashOuts);
  await pass(0);
  return cashOuts;
}

beforeEach(() => {
  vi.useFakeTimers();
  dispatchEvent(new Event('pagehide'));
  localStorage.clear();
  told = [];
});
afterEach(() => vi.useRealTimers());

it.each([
  { name: 'paid', record: () => of(coupon(7)), words: '7 został wypłacony przed czasem' },
  { name: 'paid only later', record: () => of(told.length ? coupon(7) : undefined), words: '7 został wypłacony przed' },
  { name: 'not paid', record: () => of(undefined), words: '7 nie został wypłacony' },
  { name: 'not to be read', record: () => throwError(() => new Error('offline')), words: 'Nie wiadomo' },
])('a cash-out that a restart has cut off is told to its player alone, once: $name', async ({ record, words }) => {
  onRecord = record;
  (await start('gracz')).begin(coupon(7));
  await start('premia');
  await pass(10_000);
  expect(told).toEqual([]);
  await start('gracz');
  await pass(10_000);
  told.push('ten seconds');
  await pass(60_000);
  await pass(READING_TIME);
  await start('gracz');
  expect(told.filter((one) => one !== 'ten seconds')).toEqual([expect.stringContaining(words)]);
});

it.each([
  { shownFor: 100, again: 1 },
  { shownFor: READING_TIME, again: 0 },
])('a result that was shown for $shownFor ms is told $again more times', async ({ shownFor, again }) => {
  (await start('gracz')).begin(coupon(7))({ state: 'done' });
  await pass(shownFor);
  await start('gracz');
  expect(told).toHaveLength(again);
});
