import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { BehaviorSubject, of, throwError } from 'rxjs';
import { AppVersionService } from '../../core/app-version/app-version.service';
import { CmsService } from '../../core/content/cms.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';
import { MyBetsService } from '../../betting/my-bets/my-bets.service';
import { MobileMenuComponent } from './mobile-menu.component';

const pages = [
  { icon: 'a.svg', name: 'Pierwsza', url: '/pl/a' },
  { icon: 'b.svg', name: 'Druga', url: '/pl/b' },
];

function setUp({
  platform = 'Android' as 'Android' | 'iOS',
  menu = of(pages) as ReturnType<CmsService['getMenu']>,
} = {}) {
  globalThis.quorvaBridge = { device: { id: '1', model: 'x', platform } };
  const session = {
    isLoggedIn: new BehaviorSubject<boolean | undefined>(undefined),
    balance: new BehaviorSubject<number | undefined>(undefined),
    bonusBalance: new BehaviorSubject<number | undefined>(undefined),
    currency: new BehaviorSubject<string | undefined>(undefined),
    lastLoginAt$: new BehaviorSubject(undefined),
    balanceSource: new BehaviorSubject(null),
    username: 'gracz',
  };
  const blockApp = new BehaviorSubject(false);
  const open = vi.fn();
  const earlyCashoutCount$ = new BehaviorSubject<number | null>(null);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideHttpClient(),
      { provide: AuthorizationService, useValue: session },
      { provide: AppVersionService, useValue: { blockApp } },
      { provide: CmsService, useValue: { getMenu: () => menu } },
      { provide: DialogOutletService, useValue: { open } },
      { provide: MyBetsService, useValue: { earlyCashoutCount$ } },
    ],
  });
  const fixture = TestBed.createComponent(MobileMenuComponent);
  const element = fixture.nativeElement as HTMLElement;
  const texts = (selector: string) => {
    fixture.detectChanges();
    return [...element.querySelectorAll(selector)].map((one) => one.textContent.replace(/\s+/g, ' ').trim());
  };
  const tap = (text: string) => {
    fixture.detectChanges();
    [...element.querySelectorAll<HTMLElement>('button, a')].find((one) => one.textContent.includes(text))?.click();
    fixture.detectChanges();
  };
  return { session, blockApp, open, earlyCashoutCount$, texts, tap };
}
const bodyClasses = () => ['disable-scroll', 'mobile-menu'].filter((name) => document.body.classList.contains(name));

afterEach(() => {
  globalThis.quorvaBridge = undefined;
});

describe('MobileMenuComponent', () => {
  it('places the operator’s pages among its own', () => {
    const { texts, tap } = setUp();
    tap('menu');
    expect(texts('nav > *').slice(5, 12)).toEqual([
      'Moje zakłady', 'promocje', 'Pierwsza', 'Druga', 'pomoc', 'Sprawdź zakład', 'Jak grać?',
    ]); // prettier-ignore
  });

  it('works without the operator’s pages, and has neither scanner nor version page on iOS', () => {
    const { texts, tap } = setUp({ platform: 'iOS', menu: throwError(() => new Error('offline')) });
    tap('menu');
    const rows = texts('nav > *');
    expect(rows.slice(6, 9)).toEqual(['promocje', 'pomoc', 'Jak grać?']);
    expect(rows).not.toContain('Wersja aplikacji');
  });

  it('keeps the page from scrolling while it is open, and closes when it opens a dialog', () => {
    const { open, tap, texts } = setUp();
    tap('menu');
    expect(bodyClasses()).toEqual(['disable-scroll', 'mobile-menu']);
    tap('menu');
    expect(bodyClasses()).toEqual([]);
    tap('menu');
    tap('zarejestruj się');
    expect(open).toHaveBeenCalledWith('register');
    expect([bodyClasses(), texts('nav')]).toEqual([[], []]);
  });

  it('returns the focus to the menu button when it closes', () => {
    const { tap } = setUp();
    tap('menu');
    document.querySelector<HTMLElement>('#side-menu a')!.focus();
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    expect(document.activeElement?.textContent).toContain('menu');
  });

  it('offers a login to guests, and shows a player his balance and cash-outs', () => {
    const { session, earlyCashoutCount$, texts, tap } = setUp();
    tap('menu');
    expect(texts('.qv-me button')).toEqual(['zaloguj się', 'zarejestruj się']);
    session.isLoggedIn.next(true);
    expect(texts('.qv-account')).toEqual(['Stan konta']);
    session.balance.next(128.4);
    session.bonusBalance.next(20);
    session.currency.next('PLN');
    earlyCashoutCount$.next(3);
    expect(texts('.qv-me-row')).toEqual(['gracz', '128.40 + 20.00 PLN']);
    expect(texts('.qv-badge')).toEqual(['Cash-out']);
    earlyCashoutCount$.next(0);
    expect(texts('.qv-badge')).toEqual([]);
  });

  it('disappears when the app is blocked', () => {
    const { blockApp, texts, tap } = setUp();
    expect(texts('header')).toHaveLength(1);
    tap('menu');
    blockApp.next(true);
    expect(texts('header')).toEqual([]);
    expect(bodyClasses()).toEqual([]);
  });
});
