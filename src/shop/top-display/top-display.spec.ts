import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { NO_ERRORS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject } from 'rxjs';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { terminalHost } from '../../native/terminal-host';
import { PickedSelections } from '../../offer/odds/picked-selections';
import { RateService } from '../../offer/odds/rate.service';
import { SafeUrlPipe } from '../../ui/pipes/safe-url.pipe';
import type { CouponSummary } from './coupon-summary/coupon-summary';
import { MerchantCouponSummaryComponent } from './coupon-summary/merchant-coupon-summary.component';
import { TopDisplayScreen } from './top-display-message';
import { TopDisplayComponent } from './top-display.component';
import { TopDisplayService } from './top-display.service';

registerLocaleData(pl);

function start() {
  const message = new Subject<{ data: string; response: (text: string) => void }>();
  const link = { message, actions: TopDisplayScreen, lotteryUrl: null, initTopDisplay: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: TopDisplayService, useValue: link },
      { provide: RateService, useValue: { type: new BehaviorSubject('decimal') } },
    ],
  });
  TestBed.overrideComponent(TopDisplayComponent, {
    set: { imports: [MerchantCouponSummaryComponent, SafeUrlPipe], schemas: [NO_ERRORS_SCHEMA] },
  });
  const fixture = TestBed.createComponent(TopDisplayComponent);
  const element = fixture.nativeElement as HTMLElement;
  const say = (payload: unknown) => {
    const response = vi.fn();
    message.next({ data: typeof payload === 'string' ? payload : JSON.stringify(payload), response });
    fixture.detectChanges();
    return response;
  };
  const screen = () => element.querySelector('.screen > *')?.localName;
  fixture.detectChanges();
  return { say, screen, element };
}

describe('the top display', () => {
  it('shows what the display below sends, and ignores messages that make no sense', () => {
    const { say, screen } = start();
    expect(screen()).toBe('carousel');
    expect(say({ action: 'match', data: { match: { id: 1 } } })).toHaveBeenCalledWith('{"status":"ok"}');
    expect(screen()).toBeUndefined();
    say({ action: 'match', data: { match: { id: 2, livescoreproId: 20 } } });
    expect(screen()).toBe('visualizations');
    vi.spyOn(console, 'error').mockReturnValue();
    for (const nonsense of [
      '{',
      'null',
      { action: 'match' },
      { action: 'couponSummary', data: {} },
      { action: 'changeSelection' },
    ])
      // prettier-ignore
      expect(say(nonsense)).not.toHaveBeenCalled();
    expect(screen()).toBe('visualizations');
    expect(say({ action: 'changeSelection', data: { selectionsIds: { 7: true } } })).not.toHaveBeenCalled();
    expect([...TestBed.inject(PickedSelections).ids.value]).toEqual([7]);
    expect(say({ action: 'video' })).toHaveBeenCalled();
    expect(screen()).toBe('carousel');
  });

  it.each([
    ['https://games.test/lotto?x=1', 'https://games.test/lotto?x=1'],
    ['javascript:alert(1)', undefined],
    ['data:text/html,x', undefined],
    ['/pl/ustawienia', undefined],
    [undefined, undefined],
  ])('asked to frame the address %s, frames %s', (iframeSrc, framed) => {
    const { say, element } = start();
    expect(say({ action: 'iframeSrc', data: { iframeSrc } })).toHaveBeenCalled();
    expect(element.querySelector('iframe')?.src).toBe(framed);
  });
});

const fail = (): void => {
  throw new Error('off');
};

it.each([
  { host: 'throws', open: vi.fn(() => fail()) },
  { host: 'rejects', open: vi.fn(async () => fail()) },
])(
  'a top display that is off ($host) is tried only once a minute, however many games have used it',
  async ({ open }) => {
    vi.useFakeTimers();
    vi.spyOn(console, 'error').mockReturnValue();
    Object.assign(terminalHost, { TerminalAuxScreenUrl: open, TerminalSendMessage: () => undefined });
    TestBed.configureTestingModule({ providers: [{ provide: SettingsService, useValue: {} }] });
    const displays = TestBed.inject(TopDisplayService);
    for (let game = 0; game < 3; game++) {
      displays.initMainDisplay();
      await vi.advanceTimersByTimeAsync(0);
    }
    open.mockClear();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(open).toHaveBeenCalledOnce();
    vi.restoreAllMocks();
    vi.useRealTimers();
  },
);

describe('the coupon on the top display', () => {
  const bet = { selection: { name: 'A', rate: { decimal: 1.85, fractional: '17/20' } }, isBanker: true, stake: 2 };
  const live = { participants: { home: 'A', away: 'B' }, isLive: true, stats: { score: '1:0' } };
  const system = { label: '2/3', numberOfBets: 3, stakePerBet: 2 };
  const money = { totalStake: { gross: 1234.5, tax: 0 }, possibleWinnings: { min: 0, max: 99.999 }, currency: 'PLN' };

  it.each<[string, CouponSummary, string[], string[]]>([
    [
      'single',
      { bets: [{ ...bet, match: live }] },
      ['liczba zakładów: 1', '1 234,50 PLN', 'A vs B', 'live (1:0)', '(1.85)', 'Stawka 2,00 PLN'],
      ['minimalne', 'Kurs'],
    ],
    [
      'combi',
      { bets: [bet, bet], totalRate: { decimal: 3.5, fractional: '5/2' } },
      ['liczba zakładów: 1', 'Kurs całkowity: 3,50'],
      ['Stawka 2,00'],
    ],
    [
      'system',
      { bets: [bet], systemData: { numberOfBets: 3, types: [system] } },
      ['liczba zakładów: 3', '2/3, 3 bets', 'Stawka za zakład: 2,00 PLN', 'Stawka: 6,00 PLN'],
      ['Stawka 2,00'],
    ],
  ])('%s', (type, coupon, shown, hidden) => {
    // prettier-ignore
    const { say, element } = start();
    say({ action: 'couponSummary', data: { couponData: { type, ...money, ...coupon } } });
    const text = element.textContent!.replace(/\s+/g, ' ');
    for (const part of shown) expect(text).toContain(part);
    for (const part of hidden) expect(text).not.toContain(part);
    expect(element.querySelectorAll('.banker').length).toBe(type === 'system' ? 1 : 0);
  });

  it('gets more columns the more bets there are', () => {
    const { say, element } = start();
    const classes = [4, 5, 7, 9].map((count) => {
      say({ action: 'couponSummary', data: { couponData: { type: 'combi', bets: Array(count).fill(bet) } } });
      return [element.querySelector('.bets')!.className, !!element.querySelector('.sb-autoscroll')];
    });
    expect(classes).toEqual([['bets columns1', false], ['bets columns2', false], ['bets columns2', true], ['bets columns3', true]]); // prettier-ignore
  });

  it('is never scrolled past the end of a list that has become shorter', () => {
    vi.useFakeTimers();
    vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(500);
    const height = vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(2000);
    const effect = { getComputedTiming: () => ({ progress: 0.5 }) };
    Element.prototype.animate = vi.fn(() => ({ effect, cancel: () => undefined }) as unknown as Animation);
    const { say, element } = start();
    const place = (count: number) => {
      say({ action: 'couponSummary', data: { couponData: { type: 'combi', bets: Array(count).fill(bet) } } });
      return element.querySelector<HTMLElement>('.sb-autoscroll > div')!.style.transform;
    };
    expect(place(20)).toBe('translateY(0px)');
    vi.advanceTimersByTime(3000);
    height.mockReturnValue(1300);
    expect(place(12)).toBe('translateY(0px)');
    height.mockReturnValue(800);
    expect(place(8)).toBe('translateY(-300px)');
    vi.restoreAllMocks();
    vi.useRealTimers();
  });
});
