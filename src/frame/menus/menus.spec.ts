import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { BehaviorSubject, ReplaySubject } from 'rxjs';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { PickedSelections } from '../../offer/odds/picked-selections';
import { AuthorizationService } from '../../session/authorization.service';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import type { BalanceInfo } from '../../records/session.model';
import { languagesWithFlags } from './change-language-app.component';
import { MobileMenuBottomComponent } from './mobile-menu-bottom.component';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';
import { UserActivityControlComponent } from './user-activity-control.component';

registerLocaleData(pl);

const session = {
  isLoggedIn: new BehaviorSubject<boolean | undefined>(true),
  lastLoginAt$: new BehaviorSubject<string | undefined>(undefined),
  currency: new BehaviorSubject('PLN'),
  balanceSource: new ReplaySubject<Partial<BalanceInfo> | null>(1),
};

beforeEach(() => {
  session.isLoggedIn.next(true);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      { provide: AuthorizationService, useValue: session },
      { provide: MobileGuardService, useValue: { isMobile: true, isMobileApp: true } },
    ],
  });
});

describe('MobileMenuBottomComponent', () => {
  function setUp() {
    const fixture = TestBed.createComponent(MobileMenuBottomComponent);
    const element = fixture.nativeElement as HTMLElement;
    const page = document.documentElement;
    vi.spyOn(page, 'scrollHeight', 'get').mockReturnValue(3000);
    vi.spyOn(page, 'clientHeight', 'get').mockReturnValue(800);
    const scrollTo = (...offsets: number[]) => {
      for (const offset of offsets) {
        page.scrollTop = offset;
        window.dispatchEvent(new Event('scroll'));
      }
      fixture.detectChanges();
      const hidden = !!element.querySelector('.hide-bottom-navigation');
      return [hidden, !!element.querySelector('.active-betslip')];
    };
    fixture.detectChanges();
    return { fixture, element, scrollTo };
  }
  afterEach(() => void vi.restoreAllMocks());

  it.each([
    { name: 'hides when the page is scrolled down', offsets: [100], hidden: true },
    { name: 'stays hidden after a small scroll up', offsets: [500, 470], hidden: true },
    { name: 'comes back after a longer scroll up', offsets: [500, 480, 469], hidden: false },
    { name: 'counts from zero after a scroll down', offsets: [500, 480, 481, 460], hidden: true },
    { name: 'is shown at the top of the page', offsets: [20, 0], hidden: false },
    { name: 'is shown near the end of the page', offsets: [2170], hidden: false },
  ])('$name', ({ offsets, hidden }) => {
    expect(setUp().scrollTo(...offsets)).toEqual([hidden, false]);
  });

  it('marks its live entry on every live page', async () => {
    const { fixture, element } = setUp();
    for (const [address, text] of [
      ['/pl/zaklady-na-zywo/widok-konferencyjny', 'na żywo'],
      ['/pl/zaklady-bukmacherskie/1/sport', 'sporty'],
    ]) {
      await TestBed.inject(Router).navigateByUrl(address!);
      await fixture.whenStable();
      expect(element.querySelector('[aria-current=page]')?.textContent).toContain(text);
    }
  });

  it('closes the betslip when an entry is tapped, even the entry of the page below the betslip', () => {
    const { element } = setUp();
    const coupon = TestBed.inject(ToggleService);
    coupon.toggle(true);
    const toggle = vi.spyOn(coupon, 'toggle');
    for (let tap = 0; tap < 2; tap++) element.querySelector('a')!.click();
    expect(coupon.betslipActive).toBe(false);
    expect(toggle, 'it holds taps back').toHaveBeenCalledOnce();
  });

  it('keeps the betslip’s entry visible while the betslip has bets', () => {
    const { scrollTo, element } = setUp();
    TestBed.inject(PickedSelections).ids.next(new Set([1, 2]));
    expect(scrollTo(100)).toEqual([true, true]);
    expect(element.querySelector('.qv-count')?.textContent).toBe('2');
  });

  it.each([
    { name: 'nobody is logged in', prepare: () => session.isLoggedIn.next(false), last: 'Rejestracja' },
    {
      name: 'a page keeps the bar visible',
      prepare: () => TestBed.inject(MobileMenuBottomService).setBlockBottomMenu(true),
      last: 'Płatności',
    },
  ])('never hides while $name', ({ prepare, last }) => {
    prepare();
    const { scrollTo, element } = setUp();
    expect(scrollTo(100, 200)).toEqual([false, false]);
    expect(element.querySelector('nav > :last-child')?.textContent).toContain(last);
  });
});

describe('UserActivityControlComponent', () => {
  it('shows how long the player has been logged in and how much he has bet, but not over the betslip', () => {
    vi.useFakeTimers({ now: new Date(2026, 2, 14, 18, 42, 7) });
    session.lastLoginAt$.next(new Date(2026, 2, 13, 17, 40, 2).toISOString());
    session.balanceSource.next({ cash_used_in_session: 1082 });
    const fixture = TestBed.createComponent(UserActivityControlComponent);
    const text = () => {
      fixture.detectChanges();
      return (fixture.nativeElement as HTMLElement).textContent.replace(/\s+/g, ' ').trim();
    };
    expect(text()).toBe('18:42:07 2026-03-14 Jesteś zalogowany przez 25 h : 02 m, suma zakładów: 1 082,00 PLN');
    // `isLoggedIn` sometimes emits an unchanged value.
    session.isLoggedIn.next(true);
    vi.advanceTimersByTime(60_000);
    expect(text()).toContain('18:43:07 2026-03-14 Jesteś zalogowany przez 25 h : 03 m, suma zakładów: 1 082,00');

    TestBed.inject(ToggleService).toggle(true);
    expect(text()).toBe('');
    TestBed.inject(ToggleService).toggle(false);
    session.isLoggedIn.next(false);
    expect(text()).toBe('');
    vi.useRealTimers();
  });
});

describe('languagesWithFlags', () => {
  it('puts the present language first, each with its flag', () => {
    expect(languagesWithFlags(['en', 'pl', 'sr', 'uk'], 'pl')).toEqual([
      { code: 'pl', flag: 'poland' },
      { code: 'en', flag: 'united-kingdom' },
      { code: 'me', flag: 'montenegro' },
      { code: 'uk', flag: 'ukraine' },
    ]);
  });
});
