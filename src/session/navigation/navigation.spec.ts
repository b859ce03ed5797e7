import { Location } from '@angular/common';
import { Component, computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, provideRouter } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { environment } from '../../environments/environment';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { AuthorizationService } from '../authorization.service';
import { NavigationDirectionTypes } from '../../records/app.enums';
import { AuthorizationGuardService } from '../guards/authorization-guard.service';
import { BreadcrumbsSubPageGuardService } from '../guards/breadcrumbs-sub-page-guard.service';
import { MerchantAuthorizationGuardService } from '../guards/merchant-authorization-guard.service';
import { NewTermsAcceptedGuardService } from '../guards/new-terms-accepted-guard.service';
import { NavigationDirectionService } from './navigation-direction.service';
import { NavigationService } from './navigation.service';
import { PageScrollManagerService } from './page-scroll-manager.service';
import { PageService } from './page.service';

@Component({ template: '' })
class Page {}
@Component({ imports: [RouterOutlet], template: '<router-outlet /><router-outlet name="modal" />' })
class Root {}

type Who = 'nobody' | 'somebody' | 'player' | 'merchant' | 'terminal';

function setUp(who: Who = 'nobody', hasAcceptedTerms = true) {
  const kind = signal(who);
  const session = {
    kind,
    userType: computed(() => (['nobody', 'somebody'].includes(kind()) ? null : kind())),
    isLoggedIn: new BehaviorSubject<boolean | undefined>(who !== 'nobody'),
    infoResponseSubject$: new BehaviorSubject<{ status: string } | undefined>(undefined),
    balance: new BehaviorSubject(100),
    isLoggedInAsPlayer: () => kind() === 'player',
    isLoggedInAsMerchant: () => kind() === 'merchant',
    isLoggedInAsTerminal: () => kind() === 'terminal',
    checkNewTermsHasBeenAccepted: () => hasAcceptedTerms,
  };
  const guarded = (path: string, guard: unknown, subPage?: string) => ({
    path,
    component: Page,
    data: { subPage },
    canActivate: [guard as never],
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthorizationService, useValue: session },
      provideRouter([
        { path: 'login-mobile', outlet: 'modal', component: Page },
        { path: 'accept-new-terms', outlet: 'modal', component: Page },
        { path: 'cashvio', outlet: 'modal', component: Page },
        { path: 'en', redirectTo: 'pl' },
        { path: '404', component: Page },
        {
          path: 'pl',
          children: [
            { path: '', pathMatch: 'full', component: Page },
            {
              path: 'payments',
              children: [
                { path: '', component: Page },
                { path: 'success', outlet: 'modal', component: Page },
              ],
            },
            guarded('account', AuthorizationGuardService),
            guarded('free', MerchantAuthorizationGuardService, 'payments'),
            guarded('reports', MerchantAuthorizationGuardService),
            guarded('deposit', NewTermsAcceptedGuardService),
            guarded('results', BreadcrumbsSubPageGuardService, 'results-center'),
            { path: ':page', component: Page },
          ],
        },
      ]),
    ],
  });
  TestBed.createComponent(Root);
  const router = TestBed.inject(Router);
  router.setUpLocationChangeListener();
  return { router, session, navigation: TestBed.inject(NavigationService) };
}
const settle = () => new Promise((resolve) => setTimeout(resolve, 30));

describe('guards', () => {
  it.each<{ who: Who; hasAcceptedTerms?: boolean; to: string; ends: string }>([
    { who: 'nobody', to: '/pl/account', ends: '/pl(modal:login-mobile)?redirect=%2Fpl%2Faccount' },
    { who: 'player', to: '/pl/account', ends: '/pl/account' },
    { who: 'merchant', to: '/pl/account', ends: '/pl/account' },
    { who: 'terminal', to: '/pl/account', ends: '/pl(modal:login-mobile)?redirect=%2Fpl%2Faccount' },
    { who: 'somebody', to: '/pl/account', ends: '/pl/account' },
    { who: 'nobody', to: '/pl/free', ends: '/pl/free' },
    { who: 'merchant', to: '/pl/reports', ends: '/pl/reports' },
    { who: 'player', to: '/pl/reports', ends: '/pl' },
    { who: 'nobody', to: '/pl/reports', ends: '/pl(modal:login-mobile)?redirect=%2Fpl%2Freports' },
    { who: 'nobody', hasAcceptedTerms: false, to: '/pl/deposit', ends: '/pl/deposit' },
    { who: 'player', to: '/pl/deposit', ends: '/pl/deposit' },
    {
      who: 'player',
      hasAcceptedTerms: false,
      to: '/pl/deposit',
      ends: '/pl(modal:accept-new-terms)?redirect=%2Fpl%2Fdeposit',
    },
  ])('send $who who opens $to to $ends', async ({ who, hasAcceptedTerms, to, ends }) => {
    const { router } = setUp(who, hasAcceptedTerms);
    await router.navigateByUrl('/pl');
    await router.navigateByUrl(to);
    await settle();
    expect(router.url).toBe(ends);
  });

  it('wait until it is known who is logged in', async () => {
    const { router, session } = setUp('merchant');
    session.isLoggedIn.next(undefined);
    const opening = router.navigateByUrl('/pl/reports');
    await settle();
    session.isLoggedIn.next(true);
    await opening;
    expect(router.url).toBe('/pl/reports');

    session.isLoggedIn.next(undefined);
    session.infoResponseSubject$.next({ status: 'not_logged' });
    await router.navigateByUrl('/pl');
    await router.navigateByUrl('/pl/account');
    await settle();
    expect(router.url).toContain('login-mobile');
  });

  it('wait for the user type after a login before they refuse a cashier’s page', async () => {
    const { router, session } = setUp('somebody');
    await router.navigateByUrl('/pl');
    const opening = router.navigateByUrl('/pl/reports');
    await settle();
    expect(router.url).toBe('/pl');
    session.kind.set('merchant');
    await opening;
    expect(router.url).toBe('/pl/reports');
  });

  it('record the section', async () => {
    const { router } = setUp();
    const page = TestBed.inject(PageService);
    await router.navigateByUrl('/pl/results');
    expect([page.subPage, page.betslipVisible, page.sportsgroupVisible]).toEqual(['results-center', false, true]);
  });
});

describe('NavigationService', () => {
  it.each([
    { mark: '#action:payment.message:OK', ends: '/pl/payments/(modal:success)' },
    { mark: '#action:something', ends: '/pl/x#action:something' },
  ])('opens $ends for an address that ends in $mark', async ({ mark, ends }) => {
    const { router } = setUp();
    await router.navigateByUrl(`/pl/x${mark}`);
    await settle();
    expect(router.url).toBe(ends);
  });

  it('shows a payment’s result once, even if a dialog opens later over the page of the return address', async () => {
    const { router } = setUp();
    await router.navigateByUrl('/pl/a');
    await router.navigateByUrl('/pl/x?from=bank#action:payment.message:OK');
    await settle();
    TestBed.inject(Location).back();
    await settle();
    await TestBed.inject(DialogOutletService).open('cashvio');
    await settle();
    expect(router.url).toBe('/pl/x(modal:cashvio)?from=bank');
  });

  it.each([
    { skipLocationChange: false, before: '/pl/a' },
    { skipLocationChange: true, before: '/pl/b' },
  ])('leads from "/404" back to $before', async ({ skipLocationChange, before }) => {
    const { router, navigation } = setUp();
    await router.navigateByUrl('/pl/a');
    await router.navigateByUrl('/pl/b');
    if (skipLocationChange) await router.navigateByUrl('/pl/dead', { skipLocationChange });
    await navigation.navigateTo404();
    TestBed.inject(Location).back();
    await settle();
    expect(router.url).toBe(before);
  });

  it('hands data to the next dialog once', async () => {
    const { navigation } = setUp();
    await navigation.navigateToCashvio('code');
    expect([navigation.getNavigationData(), navigation.getNavigationData()]).toEqual(['code', undefined]);
  });

  it('doesn’t open the cash provider’s dialog on a terminal that holds as much money as it may', async () => {
    const { navigation } = setUp('terminal');
    const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    environment.terminal.balanceLimit = 100;
    expect(navigation.navigateToCashvio()).toBeUndefined();
    expect(show).toHaveBeenCalledWith({ content: 'cashvio-disabled' });
    environment.terminal.balanceLimit = 101;
    expect(await navigation.navigateToCashvio()).toBe(true);
    environment.terminal.balanceLimit = null;
  });
});

describe('NavigationDirectionService', () => {
  it('doesn’t count the navigation after a step back as a step forward', async () => {
    const { router } = setUp();
    const direction = TestBed.inject(NavigationDirectionService);
    const seen: NavigationDirectionTypes[] = [];
    direction.getDirection().subscribe((one) => seen.push(one));
    const { forwardByRouter, backByBreadcrumb, backByBrowserButton } = NavigationDirectionTypes;

    await router.navigateByUrl('/pl');
    await router.navigateByUrl('/pl/a');
    direction.setNavigateFromBreadcrumb();
    await router.navigateByUrl('/pl');
    expect(seen).toEqual([forwardByRouter, forwardByRouter, forwardByRouter, backByBreadcrumb]);

    await router.navigateByUrl('/pl/b');
    TestBed.inject(Location).back();
    await settle();
    expect(seen.slice(4)).toEqual([forwardByRouter, backByBrowserButton]);
  });
});

describe('PageScrollManagerService', () => {
  it('scrolls for a new page, not for a dialog over it', async () => {
    const { router } = setUp();
    const scroll = TestBed.inject(PageScrollManagerService);
    const dialogs = TestBed.inject(DialogOutletService);
    const toTop = vi.spyOn(scroll, 'scrollToTop').mockReturnValue();
    const scrolled = async (step: () => Promise<unknown>) => {
      toTop.mockClear();
      await step();
      return toTop.mock.calls.length > 0;
    };
    expect(await scrolled(() => router.navigateByUrl('/pl'))).toBe(true);
    expect(await scrolled(() => dialogs.open('login-mobile', { queryParams: { redirect: 'x' } }))).toBe(false);
    expect(await scrolled(() => dialogs.close())).toBe(false);
    expect(await scrolled(() => router.navigateByUrl('/pl?sort=1'))).toBe(true);
    expect(await scrolled(() => router.navigateByUrl('/pl/a(modal:login-mobile)'))).toBe(true);
    scroll.preventScroll();
    expect(await scrolled(() => router.navigateByUrl('/pl/b'))).toBe(false);
    expect(await scrolled(() => router.navigateByUrl('/pl/c'))).toBe(true);
  });
});
