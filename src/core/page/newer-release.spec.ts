import { DOCUMENT, EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { NewerReleaseService } from './newer-release.service';

const page = (release: string, body = '') => `<script type="module" src="main-${release}.js"></script>${body}`;
const typed = '<input class="ng-dirty">';
const paying = '<form class="ng-submitted" hidden></form><iframe></iframe>';

describe('NewerReleaseService', () => {
  const reload = vi.fn(() => location.pathname);
  let asked: ((newest: string) => void) | undefined;

  async function setUp(body: string) {
    const shown = new DOMParser().parseFromString(page('OLD', body), 'text/html');
    const own = { querySelector: (selector: string) => shown.querySelector(selector), location: { reload } };
    TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', children: [] }])] });
    const router = TestBed.inject(Router);
    await router.navigateByUrl('/pl/wplata');
    const injector = createEnvironmentInjector(
      [{ provide: DOCUMENT, useValue: own }],
      TestBed.inject(EnvironmentInjector),
    );
    return { router, newer: injector.runInContext(() => new NewerReleaseService()) };
  }

  beforeEach(() => {
    reload.mockClear();
    sessionStorage.clear();
    vi.stubGlobal('fetch', () => new Promise((resolve) => (asked = (html) => resolve(new Response(html)))));
  });
  afterEach(() => vi.unstubAllGlobals());

  it.each([
    { name: 'reloads at the wanted page', wanted: '/pl/wyniki', isTaken: true },
    { name: 'reloads despite a begun form whose page is left', body: typed, wanted: '/pl/wyniki', isTaken: true },
    { name: 'keeps a begun form under a dialog', body: typed, wanted: '/pl/wplata(modal:login)', isTaken: false },
    { name: 'keeps a payment that continues at its provider', body: paying, isTaken: false },
  ])('$name', async ({ body = '', wanted, isTaken }) => {
    const { newer } = await setUp(body);
    const taken = newer.reloadIfOutdated(wanted);
    asked!(page('NEW'));
    expect(await taken).toBe(isTaken);
    expect(reload.mock.results.map(({ value }) => value as string)).toEqual(isTaken ? [wanted] : []);
  });

  it('reloads at the page tapped last, even if parts of the present page are missing, too', async () => {
    const { newer } = await setUp('');
    const missing = newer.reloadIfOutdated();
    const answerFirst = asked!;
    const tapped = newer.reloadIfOutdated('/pl/wyniki');
    answerFirst(page('NEW'));
    expect(await missing).toBe(false);
    asked!(page('NEW'));
    expect(await tapped).toBe(true);
    expect(reload.mock.results.map(({ value }) => value as string)).toEqual(['/pl/wyniki']);
  });

  it('opens the page that is tapped while the app is already reloading', async () => {
    const { router, newer } = await setUp('');
    const missing = newer.reloadIfOutdated();
    asked!(page('NEW'));
    expect(await missing).toBe(true);
    await router.navigateByUrl('/pl/faq');
    expect(reload).toHaveBeenCalledTimes(2);
    expect(reload).toHaveLastReturnedWith('/pl/faq');
  });

  it('neither reloads nor reports the failure if the player has opened another page meanwhile', async () => {
    const { router, newer } = await setUp('');
    const taken = newer.reloadIfOutdated('/pl/wyniki');
    await router.navigateByUrl('/pl/faq');
    asked!(page('NEW'));
    expect([await taken, reload.mock.calls.length, router.url]).toEqual([true, 0, '/pl/faq']);
  });
});
