/*
 * Navigates with the real router through a small set of routes and checks the state that
 * `RouterStore` publishes. A subscription made before each test copies the latest state into
 * `state`, where `goTo` and the checks read it. The routes cover sections, parameters, empty paths
 * and a guard that refuses.
 */
import { TestBed } from '@angular/core/testing';
import { Router, type Routes, provideRouter } from '@angular/router';
import { selectVisibleBreadcrumb, selectVisibleBreadcrumbWithoutBlacklisted } from './router-selectors';
import type { AppRouterState } from './router-state';
import { RouterStore } from './router-store.service';

const section = (path: string, label: string, children: Routes) => ({ path, label, children });
/**
 * Three ids followed by their three names, the order that the breadcrumb builder expects.
 */
const league = { path: ':no/:no/:id/:text/:text/:text', data: { subPage: 'pre-matches' }, children: [] };
/**
 * Eight segments don't fit `league`, so the router goes on to this route. Its child with an empty
 * path gets no entry in the breadcrumb; otherwise the child, which has no data, would make the
 * last crumb visible again.
 */
const event = {
  path: ':no/:no/:no/:id/:text/:text/:text/:text',
  data: { breadcrumbVisible: false },
  children: [{ path: '', children: [] }],
};

const routes: Routes = [
  {
    path: 'pl',
    children: [
      section('bets', 'Zakłady Sportowe', [{ path: '', data: { subPage: 'pre-matches' }, children: [league, event] }]),
      section('konto', 'Konto', [section('dane', 'Dane', []), section('id', 'Id', [{ path: ':id', children: [] }])]),
      section('wyniki', 'Wyniki', [section('sport', 'Sport', []), { path: ':id/:id/:id', children: [] }]),
      section('conference', 'Konferencja', [{ path: 'conference/:id', children: [] }]),
      { path: '', label: 'Bonusy', children: [{ path: 'bonusy', label: 'Moje', children: [] }] },
      { path: 'refused', label: 'Refused', canActivate: [() => false], children: [] },
    ],
  },
];

describe('RouterStore', () => {
  let state: AppRouterState;
  // Writes each crumb as its label, path and parameters, separated by spaces. A refused navigation
  // resolves to false instead of rejecting, so the state can be read afterwards too.
  const goTo = async (address: string) => {
    await TestBed.inject(Router).navigateByUrl(address);
    return state.breadcrumb.map(({ label, routerPath, routerParams }) =>
      [label, routerPath, ...routerParams].join(' '),
    );
  };

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideRouter(routes)] });
    // The store listens to the router from its creation on, so it must be injected before the
    // first navigation. It emits at once, which also gives `state` its initial value.
    TestBed.inject(RouterStore)
      .select((all) => all)
      .subscribe((all) => (state = all));
  });

  // With an odd number of parameters, the names get the larger half: "1/2/3" has the id 1 and the
  // names 2 and 3. A single parameter is a name, as in "konto/id/7".
  it.each([
    [
      'bets/1/2/3/a/b/c',
      ['Zakłady Sportowe /pl/bets/', 'a /pl/bets/ 1 a', 'b /pl/bets/ 1 2 a b', 'c /pl/bets/ 1 2 3 a b c'],
      true,
    ],
    ['konto/dane', ['Konto /pl/konto/', 'Dane /pl/konto/dane/'], false],
    ['konto/id/7', ['Konto /pl/konto/', 'Id /pl/konto/id/', '7 /pl/konto/id/ 7'], true],
    ['wyniki/sport', ['Wyniki /pl/wyniki/', 'Sport /pl/wyniki/sport/'], true],
    ['wyniki/1/2/3', ['Wyniki /pl/wyniki/', '2 /pl/wyniki/ 1 2', '3 /pl/wyniki/ 1 2 3'], true],
    ['conference/conference/7', ['Konferencja /pl/conference/', 'conference /pl/conference/ conference'], false],
  ])('builds the breadcrumb of %s', async (path, crumbs, hasBackButton) => {
    expect(await goTo(`/pl/${path}`)).toEqual(crumbs);
    expect(state.shouldShowBreadcrumbBackButton).toBe(hasBackButton);
    // Checks for the same object, not just an equal one.
    expect(state.lastBreadcrumb).toBe(state.breadcrumb.at(-1));
  });

  it('hides the event in the breadcrumb of its own page and recognises the section', async () => {
    await goTo('/pl/bets/1/2/3/4/a/b/c/d?x=1');
    expect(selectVisibleBreadcrumb(state).map(({ label }) => label)).toEqual(['Zakłady Sportowe', 'a', 'b', 'c']);
    // When a parameter name is repeated in a path, the last segment wins: `id` is the fourth one
    // and `text` the eighth.
    expect(state).toMatchObject({ subPage: 'pre-matches', queryParams: { x: '1' }, params: { id: '4', text: 'd' } });
    expect(state.urlParts.slice(0, 3)).toEqual(['pl', 'bets', '1']);
  });

  it('puts the fragment on the last two crumbs and leaves out blacklisted ones', async () => {
    // This page has four crumbs, so the section and the first name get no fragment.
    await goTo('/pl/bets/1/2/3/a/b/c#f');
    expect(state.breadcrumb.map(({ fragment }) => fragment)).toEqual([undefined, undefined, 'f', 'f']);
    await goTo('/pl/bonusy');
    // The route with the empty path has a label and therefore counts as a crumb, until the
    // selector removes it.
    expect(state.breadcrumb).toHaveLength(2);
    expect(selectVisibleBreadcrumbWithoutBlacklisted(state).map(({ label }) => label)).toEqual(['Moje']);
  });

  it('keeps the target of a refused navigation', async () => {
    await goTo('/pl/konto/dane');
    // The store takes over the target as soon as the routes are recognized, before guards run. The
    // cancellation then keeps that state, while the router's own address stays at the previous
    // page.
    expect(await goTo('/pl/refused')).toEqual(['Refused /pl/refused/']);
    expect(TestBed.inject(Router).url).toBe('/pl/konto/dane');
  });
});
