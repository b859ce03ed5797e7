import { TestBed } from '@angular/core/testing';
import type { MyBet } from '../../../../records/my-bet.model';
import { BetslipFixture } from '../../services/betslip.fixture';
import { BetPlacements } from '../../services/placing/bet-placements.service';
import { ToggleService } from '../../toggle.service';
import { PlaceBetSuccessComponent } from './place-bet-success.component';

const PLACED = new Date(2026, 11, 27, 23, 4);
const HOUR = 3_600_000;

beforeEach(() => {
  vi.useFakeTimers({ now: PLACED });
  localStorage.clear();
});
afterEach(() => vi.useRealTimers());

it.each([
  { hours: 0, selections: [1], title: 'Twój zakład został postawiony', isOpen: false },
  { hours: 12, selections: [1], title: 'Twój zakład z 27.12, 23:04 został postawiony', isOpen: false },
  { hours: 12, selections: [], title: 'Twój zakład z 27.12, 23:04 został postawiony', isOpen: true },
])(
  `the dialog's title is "$title" after $hours hours, and "zamknij" leaves a newer betslip open: $isOpen`,
  async (expected) => {
    const slip = await new BetslipFixture().start();
    const placements = TestBed.inject(BetPlacements);
    const { selections } = expected;
    const placement = placements.add({ source: 'betslip', selections, trace: { content: '', at: Date.now() } });
    const coupon = { created: PLACED.toISOString(), source: 'betslip', bets: [], totalStake: {}, possibleWinnings: {} };
    placements.finish(placement, { state: 'placed', coupon: coupon as unknown as MyBet });
    await vi.advanceTimersByTimeAsync(expected.hours * HOUR);
    const dialog = TestBed.createComponent(PlaceBetSuccessComponent).nativeElement as HTMLElement;
    await slip.settle();
    expect(dialog.querySelector('.modal-header')?.textContent?.replace(/\s+/g, ' ').trim()).toBe(expected.title);
    dialog.querySelector<HTMLElement>('.qv-btn-main')?.click();
    expect([placements.current(), TestBed.inject(ToggleService).betslipActive]).toEqual([undefined, expected.isOpen]);
  },
);
