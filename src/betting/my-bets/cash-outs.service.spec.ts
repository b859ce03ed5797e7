import { TestBed } from '@angular/core/testing';
import { type Observable, of, throwError } from 'rxjs';
import { READING_TIME, SnackbarService } from '../../core/messages/snackbar.service';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { CashOuts } from './cash-outs.service';
import { coupon } from './my-bets.fixture';
import { MyBetsService } from './my-bets.service';

let messages: string[];
let onRecord: () => Observable<MyBet | undefined>;

async function pass(ms: number): Promise<void> {
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
}

/** Closes the app and restarts it `off` milliseconds later. Pending timers and reads are lost. */
async function start(player: string, off = 0): Promise<CashOuts> {
  dispatchEvent(new Event('pagehide'));
  vi.clearAllTimers();
  vi.setSystemTime(Date.now() + off);
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthorizationService, useValue: { isLoggedInAsTerminal: () => player === 'kiosk' } },
      { provide: MyBetsService, useValue: { findCashedOut: () => onRecord() } },
      { provide: SnackbarService, useValue: { show: ({ content }: { content: string }) => messages.push(content) } },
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
  messages = [];
});
afterEach(() => vi.useRealTimers());

it.each([
  { name: 'paid', record: () => of(coupon(7)), words: '7 został wypłacony przed czasem' },
  {
    name: 'paid only later',
    record: () => of(messages.length ? coupon(7) : undefined),
    words: '7 został wypłacony przed',
  },
  { name: 'not paid', record: () => of(undefined), words: '7 nie został wypłacony' },
  { name: 'unreadable', record: () => throwError(() => new Error('offline')), words: 'Nie wiemy' },
])('a cash-out interrupted by a restart is reported once, and only to its player: $name', async ({ record, words }) => {
  onRecord = record;
  (await start('gracz')).begin(coupon(7));
  await start('premia');
  await pass(10_000);
  expect(messages).toEqual([]);
  await start('gracz');
  await pass(10_000);
  messages.push('ten seconds');
  await pass(60_000);
  await pass(READING_TIME);
  await start('gracz');
  expect(messages.filter((one) => one !== 'ten seconds')).toEqual([expect.stringContaining(words)]);
});

it.each([
  { name: 'unread', player: 'gracz', shownFor: 100, off: 60_000, again: 1 },
  { name: 'read', player: 'gracz', shownFor: READING_TIME, off: 0, again: 0 },
  { name: 'unread on a terminal that reloads', player: 'kiosk', shownFor: 100, off: 2_000, again: 1 },
  { name: 'unread on a terminal that was off', player: 'kiosk', shownFor: 100, off: 60_000, again: 0 },
])("a restart shows a cash-out's result $again more times: $name", async ({ player, shownFor, off, again }) => {
  (await start(player)).begin(coupon(7))({ state: 'done' });
  await pass(shownFor);
  await start(player, off);
  expect(messages).toHaveLength(again);
});
