import { PlatformLocation } from '@angular/common';
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, type RouterStateSnapshot, provideRouter } from '@angular/router';
import { MobilePlatformLocation } from '../../editions/phone/mobile-platform-location';
import { BackbuttonService } from '../device/backbutton.service';
import { DialogOutletService } from './dialog-outlet.service';

@Component({ template: '' })
class Page {}
@Component({ imports: [RouterOutlet], template: '<router-outlet /><router-outlet name="modal" />' })
class Root {}

const turn = () => new Promise((resolve) => setTimeout(resolve, 20));

function setUp() {
  const dialog = (path: string) => ({ path, outlet: 'modal', component: Page });
  TestBed.configureTestingModule({
    providers: [
      { provide: PlatformLocation, useExisting: MobilePlatformLocation },
      provideRouter([
        dialog('login'),
        dialog('error'),
        {
          ...dialog('closed'),
          canActivate: [
            () => (void inject(DialogOutletService).open('login', { queryParams: { redirect: 'x' } }), false),
          ],
        },
        { ...dialog('refused'), canActivate: [() => false] },
        { ...dialog('lost'), loadComponent: () => Promise.reject(new Error('offline')), component: undefined },
        { path: '', pathMatch: 'full', redirectTo: 'pl' },
        {
          path: 'pl',
          children: [
            { path: '', pathMatch: 'full', component: Page },
            { path: 'wyniki', component: Page },
            { path: 'ustawienia', component: Page, canActivate: [() => false] },
            {
              path: 'konto',
              component: Page,
              canActivate: [
                (_: unknown, { url }: RouterStateSnapshot) => (
                  void inject(DialogOutletService).open('login', { queryParams: { redirect: url } }),
                  false
                ),
              ],
            },
            { path: 'platnosci', children: [{ path: '', component: Page }, dialog('success')] },
          ],
        },
      ]),
    ],
  });
  const root = TestBed.createComponent(Root).nativeElement as HTMLElement;
  const router = TestBed.inject(Router);
  router.setUpLocationChangeListener();
  const pressBack = async () => {
    document.dispatchEvent(new Event('backbutton'));
    await turn();
  };
  return { router, dialogs: TestBed.inject(DialogOutletService), root, pressBack };
}

describe('DialogOutletService', () => {
  it("opens a dialog over the page, keeps the page's query and leaves no closed dialog in the history", async () => {
    const { router, dialogs, pressBack } = setUp();
    await router.navigateByUrl('/pl');
    await router.navigateByUrl('/pl/wyniki?sort=1');

    await dialogs.open('login', { queryParams: { redirect: '/x' } });
    expect(router.url).toBe('/pl/wyniki(modal:login)?sort=1&redirect=%2Fx');
    await dialogs.open('error');
    expect(router.url).toBe('/pl/wyniki(modal:error)?sort=1');
    await dialogs.close('error');
    expect(router.url).toBe('/pl/wyniki?sort=1');

    await dialogs.open('login');
    await pressBack();
    expect(router.url).toBe('/pl/wyniki?sort=1');
    await pressBack();
    expect(router.url).toBe('/pl');
  });

  it('carries out only the last of several requests, and closes no dialog but the named one', async () => {
    const { router, dialogs } = setUp();
    await router.navigateByUrl('/pl');
    void dialogs.close();
    void dialogs.open('login');
    await dialogs.open('error');
    expect(router.url).toBe('/pl(modal:error)');
    await dialogs.close('login');
    expect(router.url).toBe('/pl(modal:error)');
  });

  it('changes the page below an open dialog without touching the dialog', async () => {
    const { router, dialogs, root, pressBack } = setUp();
    await router.navigateByUrl('/pl');
    await turn();
    const opening = dialogs.open('error', { queryParams: { why: 1 } });
    const page = dialogs.changePage('/pl/wyniki?sort=1');
    const shown = () => root.querySelector('[name=modal] + *');
    await opening;
    const dialog = shown();
    const notice = TestBed.inject(BackbuttonService).subscribe(() => notice.unsubscribe());
    await page;
    await turn();
    expect(router.url).toBe('/pl/wyniki(modal:error)?sort=1&why=1');
    expect(dialog).not.toBeNull();
    expect(shown()).toBe(dialog);
    await pressBack();
    expect(router.url, 'a notice over the dialog goes first').toBe('/pl/wyniki(modal:error)?sort=1&why=1');
    await pressBack();
    expect(router.url).toBe('/pl/wyniki?sort=1');
    await pressBack();
    expect(router.url).toBe('/pl');
    await dialogs.changePage('/pl/wyniki');
    expect(router.url).toBe('/pl/wyniki');
  });

  it("doesn't reopen a dialog that was closed while the page below it changed", async () => {
    const { router, dialogs } = setUp();
    await router.navigateByUrl('/pl');
    await dialogs.open('error');
    const page = dialogs.changePage('/pl/wyniki');
    while (!router.currentNavigation()) await Promise.resolve();
    void dialogs.close('error');
    await page;
    await turn();
    expect(router.url).toBe('/pl/wyniki');
  });

  it('opens the dialog that a guard requests instead of the one that the guard refuses', async () => {
    const { router, dialogs } = setUp();
    await router.navigateByUrl('/pl');
    await dialogs.open('closed');
    await turn();
    expect(router.url).toBe('/pl(modal:login)?redirect=x');
  });

  it.each([
    ['/pl/wyniki(modal:refused)?sort=1', '/pl/wyniki?sort=1'],
    ['/pl/wyniki(modal:lost)', '/pl/wyniki'],
    ['/pl/wyniki(modal:closed)', '/pl/wyniki(modal:login)?redirect=x'],
    ['/pl/ustawienia(modal:refused)', '/pl'],
    ['/pl/konto(modal:login)', '/pl(modal:login)?redirect=%2Fpl%2Fkonto'],
    ['/pl/konto(modal:closed)', '/pl(modal:login)?redirect=%2Fpl%2Fkonto'],
    ['/pl/konto', '/pl(modal:login)?redirect=%2Fpl%2Fkonto'],
    ['/pl/ustawienia', '/pl'],
  ])("opens %s as the app's first address and ends up at %s", async (address, expected) => {
    const { router } = setUp();
    await router.navigateByUrl(address).catch(() => undefined);
    await turn();
    await turn();
    expect(router.url).toBe(expected);
  });

  it('waits for a running navigation, adds a missing start page, and replaces a section’s own dialog', async () => {
    const { router, dialogs } = setUp();
    await dialogs.open('login');
    expect(router.url).toBe('/pl(modal:login)');
    await router.navigateByUrl('/pl/platnosci/(modal:success)');
    expect(dialogs.current).toBe('success');
    void router.navigateByUrl('/pl/wyniki');
    await dialogs.open('error');
    expect(router.url).toBe('/pl/wyniki(modal:error)');
    await router.navigateByUrl('/pl/platnosci/(modal:success)');
    await dialogs.open('login');
    expect(router.url).toBe('/pl/platnosci(modal:login)');
  });
});
