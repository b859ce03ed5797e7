import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { AuthorizationService } from '../../session/authorization.service';
import { SessionTimerService } from './session-timer.service';

describe('SessionTimerService', () => {
  const lastLoginAt$ = new BehaviorSubject<string | undefined>(undefined);
  const balanceSource = new BehaviorSubject<{ cash_used_in_session?: number } | null>(null);
  let timer: SessionTimerService;
  const seen = () => Object.values(timer.sessionTimeTick$.value).join(':');

  beforeEach(() => {
    vi.useFakeTimers({ now: new Date(2027, 2, 15, 23, 59, 50) });
    lastLoginAt$.next(undefined);
    const session = { lastLoginAt$, balanceSource, currency: new BehaviorSubject('PLN') };
    TestBed.configureTestingModule({ providers: [{ provide: AuthorizationService, useValue: session }] });
    timer = TestBed.inject(SessionTimerService);
    timer.start();
  });
  afterEach(() => {
    timer.stop();
    vi.useRealTimers();
  });
  const loggedIn = (secondsAgo: number) => lastLoginAt$.next(new Date(Date.now() - secondsAgo * 1000).toISOString());

  it('goes by the clock, also after a sleep and past midnight', () => {
    loggedIn(3725);
    expect(seen()).toBe('1:2:5');
    vi.advanceTimersByTime(1000);
    expect(seen()).toBe('1:2:6');
    vi.setSystemTime(new Date(2027, 2, 17, 0, 0, 0));
    vi.advanceTimersByTime(1000);
    expect(seen()).toBe('25:2:16');
    expect([timer.currentDate$.value, Object.values(timer.currentTimeTick$.value)]).toEqual(['2027-03-17', [0, 0, 1]]);
  });

  it('counts from when it first saw the login time, if that lies in the future', () => {
    loggedIn(-30);
    const same = lastLoginAt$.value;
    vi.advanceTimersByTime(60_000);
    lastLoginAt$.next(same);
    expect(seen()).toBe('0:1:0');
    timer.stop();
    timer.start();
    expect(seen()).toBe('0:1:0');
  });

  it('counts from its start if there is no login time, and resets the stakes when it stops', () => {
    lastLoginAt$.next('wczoraj');
    balanceSource.next({ cash_used_in_session: 12.5 });
    vi.advanceTimersByTime(2000);
    expect([seen(), timer.sessionBetsBalance$.value]).toEqual(['0:0:2', { betsBalance: 12.5, currency: 'PLN' }]);
    timer.stop();
    expect([seen(), timer.sessionBetsBalance$.value.betsBalance]).toEqual(['0:0:0', 0]);
  });
});
