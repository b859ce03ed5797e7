/*
 * Checks the ways to find a match: the quick menu, promoted leagues, addresses that name leagues,
 * and the results. The helpers read the state from the page, namely the marked menu entries and
 * the set of league names in the list, and the tests compare it after each tap or step back. Tests
 * about missing or failing data arrange this through `control` before the app opens.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './support/test.ts';

const menu = (page: Page) => page.getByRole('navigation', { name: 'Szybkie menu' });
const tap = (page: Page, name: string) => menu(page).getByText(name, { exact: true }).click();
const active = (page: Page) => menu(page).locator('.is-active');
const matches = (page: Page) => page.locator('match-item:visible');
/**
 * A set ignores repetitions, so its size is the number of different leagues in the list, however
 * many matches each of them has.
 */
const leagues = async (page: Page) => new Set(await matches(page).locator('.qv-league').allTextContents());
/**
 * Sends the event that the phone's back button causes, so the app's own handling is tested, not
 * the browser's history button.
 */
const pressBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));

test('the quick menu opens sections and sports, and the last of several taps wins', async ({ open }) => {
  const page = await open('/pl/zaklady-na-zywo');
  await expect(page.locator('live-conference-view match-item').first()).toBeVisible();
  await tap(page, 'Tenis');
  await expect(page.locator('live-matches-list match-item').first()).toBeVisible();
  await expect(active(page)).toHaveText(['na żywo', 'Tenis']);

  // Both links are tapped before the first one has opened its page.
  await menu(page).evaluate((strip) => {
    // Both clicks run in one call, so the app can't finish the first navigation in between. `$=`
    // compares the end of the link, which leaves the language prefix out of it.
    for (const path of ['zaklady-bukmacherskie', 'widok-pojedynczy'])
      strip.querySelector<HTMLElement>(`a[href$="${path}"]`)!.click();
  });
  await expect(page.locator('live-single-view sports-group').first()).toBeVisible();
  await expect(active(page)).toHaveText(['na żywo']);

  await tap(page, 'sporty');
  await tap(page, 'Hokej na lodzie');
  await page.locator('sports-group').first().click();
  await expect(menu(page).locator('.breadcrumb')).toContainText('Hokej na lodzie');
  await menu(page).getByRole('button', { name: 'Ścieżka' }).click();
  await expect(menu(page).getByText('Polecane zdarzenia')).toBeVisible();
});

test('a tapped promoted league replaces the one before, and is shown again after a visit to a match', async ({
  open,
}) => {
  const page = await open();
  await tap(page, 'Polecane zdarzenia');
  await expect(page.locator('selected-sports-view match-item').first()).toBeVisible();
  // The section and the chosen league are both marked. The league comes second, and its name must
  // match the only league in the list.
  await expect(active(page)).toHaveCount(2);
  const [, first] = await active(page).allTextContents();
  const before = await leagues(page);
  expect(before.size).toBe(1);
  expect([...before][0]).toContain(first!.trim());

  // Counts the entries behind the divider, so `nth(1)` is the second promoted league. The first is
  // the one already open.
  const second = menu(page).locator('.divider ~ li').nth(1);
  const name = (await second.textContent())!.trim();
  await second.click();
  // The old list may remain for a moment after the tap, hence the polling. The size is checked
  // afterwards, because the new league must replace the old one instead of joining it.
  await expect.poll(async () => [...(await leagues(page))].join()).toContain(name);
  expect((await leagues(page)).size).toBe(1);

  await matches(page).first().locator('.to-match').click();
  // Waits until the list is gone. Otherwise the check after the step back could be satisfied by
  // the list from before the visit.
  await expect(page.locator('selected-sports-view')).toHaveCount(0);
  await pressBack(page);
  await expect.poll(async () => [...(await leagues(page))].join()).toContain(name);
  await pressBack(page);
  await expect(page.locator('page-home')).toBeVisible();
});

test('the quick menu leaves promoted leagues out until they can be loaded', async ({ open, control }) => {
  await control.failNext('promoted-leagues', { status: 500, times: 99 });
  const page = await open();
  // Shows that the rest of the menu has been built, so the missing leagues aren't just a menu that
  // hasn't loaded yet.
  await expect(menu(page).getByText('regulamin')).toBeAttached();
  await expect(menu(page).getByText('Polecane zdarzenia')).toHaveCount(0);
  await control.reset();
  await expect(menu(page).getByText('Polecane zdarzenia')).toBeVisible();
});

test('when the site has no menu and no slides, they leave no gap and are requested only once', async ({
  open,
  page,
  control,
}) => {
  for (const name of ['menu.json', 'slider.json']) await control.failNext(name, { status: 404, times: 99 });
  const asked: string[] = [];
  // Must listen before `open()`, or the first requests would be missed. An address ending in
  // `-menu.json` adds `menu`; for others, `exec()` returns null and the empty array leaves `name`
  // undefined.
  page.on('request', (request) => {
    const [, name] = /-(menu|slider)\.json/.exec(request.url()) ?? [];
    if (name) asked.push(name);
  });
  await open();
  await expect(matches(page).first()).toBeVisible();
  await expect.poll(async () => (await page.locator('carousel').boundingBox())?.height ?? 0).toBe(0);
  // If the app repeated its request for the missing menu or slides, it would do so within 4 seconds.
  await page.waitForTimeout(4000);
  // Sorted because the two requests may come in either order. A repeated request would make the
  // array longer and fail the comparison.
  expect(asked.sort()).toEqual(['menu', 'slider']);
});

test('an address can name the leagues to show; one that names none opens all sports', async ({ open, page }) => {
  const documents = await (await page.request.get('/site/pl/json/mobile-promoted-leagues.json')).json();
  // Takes the first and the third league. With `x` between them, the address has three parts but
  // must yield two leagues.
  const [one, , other] = documents.map(({ leagueId }: { leagueId: number }) => leagueId);
  await open(`/en/pre-matches/selected-sports?leagues=${one},x,${other}`);
  await expect(matches(page).first()).toBeVisible();
  await expect.poll(async () => (await leagues(page)).size).toBe(2);
  await open(`/en/pre-matches/selected-sports?leagues=${other}`);
  await expect(active(page)).toHaveCount(2);

  await open('/pl/zaklady-bukmacherskie/wybrane-sporty?leagues=x');
  await expect(page.locator('sports-groups-list sports-group').first()).toBeVisible();
});

test('a match that has ended appears among the results', async ({ open, page, control }) => {
  // Stops the server's clock, so that the first match can't end before the test ends it.
  await control.holdTime();
  const live = '/sportsbook/_api/v1/offer/matches/?is_live=true&sports_groups_ids=5';
  const [match] = await (await page.request.get(live)).json();
  const { home, away } = match.participants as { home: string; away: string };
  // The score makes the home team the winner, so its row in the market `Zwycięzca meczu` must read
  // `Wygrany`.
  await control.endMatch(match.id, { score: '7:0' });

  await open('/en/results');
  await page.getByText('Piłka nożna', { exact: true }).click();
  // The order of the teams matters, because the list also has their return match.
  const row = page
    .getByRole('row')
    .filter({ hasText: new RegExp(`${home}.*${away}`, 's') })
    .first();
  await row.click();
  const winner = page.getByRole('row').filter({ hasText: 'Zwycięzca meczu' }).filter({ hasText: home });
  await expect(winner).toContainText('Wygrany');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/Wyniki\s*\/\s*Piłka nożna/);

  await page.getByRole('button', { name: 'Piłka nożna' }).click();
  await expect(row).toBeVisible();
});
