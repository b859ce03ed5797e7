/*
 * Changes matches on the server, delays or breaks answers, or hides the page, and checks what the
 * lists on screen make of it. Tests that change a match first learn its id, either from
 * `firstLiveMatch` or from the offer's address, then change it through `control` and wait for the
 * row to follow. Rows are found by the names of the teams or by their place, because the tests
 * read no id from the page. Where time is held, that happens before the page opens. Checks that
 * something is absent come after a wait for something that must be present, since they would pass
 * on an empty page too.
 */
import type { Page } from '@playwright/test';
import type { Match } from '../operator/offer/match.ts';
import { firstLiveMatch } from './support/live-matches.ts';
import { tapAfterChange, tapTwice } from './support/tap-twice.ts';
import { expect, test } from './support/test.ts';

const offer = '/sportsbook/_api/v1/offer/matches/';
const LEAGUE = '/pl/zaklady-bukmacherskie/5/103/1006/pilka-nozna/hiszpania/i-liga';

/**
 * A locator searches again at each use, so it would also find a row that was rendered anew. A test
 * that cares about the difference has to mark the element itself.
 */
const rowOf = (page: Page, { participants }: Match) =>
  page.locator('top-five-live match-item').filter({ hasText: participants.home }).first();
/**
 * The own property covers the browser's getter. It must be configurable, or the second call with
 * another value would throw. The value is set before the event, so that listeners already read the
 * new one. `visibilityState` isn't changed.
 */
const setHidden = (page: Page, isHidden: boolean) =>
  page.evaluate((hidden) => {
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, isHidden);

test('a row shows changed odds, suspensions and scores without being rendered again', async ({ open, control }) => {
  await control.holdTime();
  const page = await open();
  const match = await firstLiveMatch(page);
  const selection = match.primaryMarkets[0]!.selections[0]!;
  const row = rowOf(page, match);
  const odds = row.locator('.qv-odds').first();
  // Also confirms that the first button of the row belongs to the selection that the test is about
  // to change.
  await expect(odds).toHaveText(`${selection.rate.decimal}`);
  await odds.evaluate((button) => button.setAttribute('data-same', ''));
  // Changed odds are highlighted only for a moment. So an observer in the page records the highlights.
  const marks = await odds.evaluateHandle((button) => {
    const shown: string[] = [];
    // Each entry is the button's class at the time of the callback. Entries are never removed, so
    // a highlight that has already ended can still be found.
    new MutationObserver(() => shown.push(button.className)).observe(button, { attributeFilter: ['class'] });
    return shown;
  });
  // `jsonValue()` copies the array anew at each poll, and `String` joins it into one text to
  // search.
  const hasShown = (mark: string) => expect.poll(async () => String(await marks.jsonValue())).toContain(mark);

  // The first odds must be below 60 for this to count as an increase. The next step goes from 60
  // to 31, a decrease.
  await control.changeSelection(selection.id, { odds: 60 });
  await hasShown('is-increased');
  await expect(odds).toHaveText('60');
  await control.changeSelection(selection.id, { odds: 31 });
  await hasShown('is-decreased');
  await expect(odds).not.toHaveClass(/is-(in|de)creased/);

  await control.changeSelection(selection.id, { suspended: true });
  await expect(odds).toBeDisabled();
  await control.changeSelection(selection.id, { suspended: false });
  await expect(odds).toBeEnabled();

  await control.changeMatch(match.id, { score: '8:3' });
  // An array requires exactly two elements in this order, so "8:3" has to appear as 8 for one side
  // and 3 for the other.
  await expect(row.locator('.qv-side b')).toHaveText(['8', '3']);
  // The button still has the attribute that the test has added, so the row wasn't rendered again.
  await expect(odds).toHaveAttribute('data-same');

  await control.changeMatch(match.id, { visible: false });
  await expect(row).toBeHidden();
});

test('a double tap on a match opens it and picks none of its odds', async ({ control, open }) => {
  await control.holdTime();
  const page = await open('/pl/zaklady-na-zywo');
  await tapTwice(page.locator('match-item .to-match').nth(2), 300);
  // Waits until the opened match has odds that could be tapped. Before that, the next check would
  // prove nothing about the second tap.
  await expect(page.locator('single-match-view .qv-odds').first()).toBeEnabled();
  await expect(page.locator('.qv-odds.is-active')).toHaveCount(0);
});

test('choosing a market changes the odds in the list, and the choice survives a restart', async ({ open }) => {
  const page = await open(LEAGUE);
  const chooser = page.locator('.qv-chooser').first();
  const before = await chooser.textContent();
  const firstOdds = page.locator('match-item').first().locator('market-selections');
  const oddsBefore = await firstOdds.textContent();

  await chooser.click();
  const dialog = page.getByRole('dialog', { name: 'Typ zakładu' });
  await expect(dialog.getByRole('button', { pressed: true })).toHaveText(before!.trim());
  // `/./` leaves out buttons without text. From the rest, which aren't pressed, the second is
  // taken, so the choice differs from the current market.
  const other = dialog.getByRole('button', { pressed: false }).filter({ hasText: /./ }).nth(1);
  const name = (await other.textContent())!.trim();
  await other.click();
  await expect(dialog).toBeHidden();
  await expect(chooser).toHaveText(name);
  await expect(firstOdds).not.toHaveText(oddsBefore!);

  // Opens the page afresh. `chooser` searches the new document, so a match there means that the
  // name outlived the old one.
  await open(LEAGUE);
  await expect(chooser).toHaveText(name);
});

test('a match that starts leaves the upcoming matches, and adds its sport to the live ones', async ({
  open,
  control,
}) => {
  await control.holdTime();
  const page = await open();
  const read = async (isLive: boolean): Promise<Match[]> =>
    (await page.request.get(`${offer}?is_live=${isLive}`)).json();
  const [coming, live] = [await read(false), await read(true)];
  // Sorting makes the order of the teams irrelevant: A against B and B against A both give "A,B".
  const sides = ({ participants }: Match) => [participants?.home, participants?.away].sort().join();
  // Picks a match whose two teams meet only once in the list, because the test finds the row by their names.
  const match = coming.find(
    (one) =>
      one.participants &&
      one.sportsGroups[0].id !== 5 &&
      coming.filter((other) => sides(other) === sides(one)).length === 1,
  )!;
  const [sport, region, league] = match.sportsGroups;
  // Ends the live matches of this sport, because the later check that its heading is missing needs
  // a sport with none.
  for (const { id, sportsGroups } of live) if (sportsGroups[0].id === sport.id) await control.endMatch(id);

  // The three ids choose the league. The letters only fill the places where `LEAGUE` has names.
  await open(`/pl/zaklady-bukmacherskie/${sport.id}/${region.id}/${league.id}/a/b/c`);
  const { home, away } = match.participants;
  const rows = page.locator('match-item:visible').filter({ hasText: home }).filter({ hasText: away });
  await expect(rows).toHaveCount(1);
  await control.changeMatch(match.id, { start: true });
  await expect(rows).toHaveCount(0);

  // The match that has just started is now a live one of this sport, so it has to end too before
  // the heading can be missing.
  await control.endMatch(match.id);
  await open('/pl/zaklady-na-zywo');
  const heading = page.getByRole('heading', { name: sport.name, exact: true });
  await expect(page.locator('match-item').first()).toBeVisible();
  await expect(heading).toHaveCount(0);
  // Needs a second upcoming match of the same sport in the list that was read at the start.
  // Without one, `next.id` throws.
  const next = coming.find(
    ({ id, participants, sportsGroups }) => participants && id !== match.id && sportsGroups[0].id === sport.id,
  )!;
  await control.changeMatch(next.id, { start: true });
  await expect(heading).toBeVisible();
});

test('when a live match ends, the rows on screen stay in place and no tap hits odds that have just moved up', async ({
  open,
  control,
}) => {
  await control.holdTime();
  const page = await open('/pl/zaklady-na-zywo');
  const live: Match[] = await (await page.request.get(`${offer}?is_live=true`)).json();
  const rows = page.locator('match-item:visible');
  // Ends the match at a place in the list. Its id comes from the live match whose two team names
  // both appear in the row's text. The handle holds on to this very element, because
  // `rows.nth(place)` would mean the following row once this one has gone.
  const end = async (place: number) => {
    const text = await rows.nth(place).innerText();
    const isShown = (side = '') => text.includes(side);
    const { id } = live.find(({ participants: { home, away } }) => isShown(home) && isShown(away))!;
    const row = (await rows.nth(place).elementHandle())!;
    await control.endMatch(id);
    await row.waitForElementState('hidden');
  };

  await expect(rows.nth(5).locator('.qv-odds').first()).toBeEnabled();
  // The middle of the first odds in the third row. When the second row ends, other odds can move
  // to this point.
  const aim = (await rows.nth(2).locator('.qv-odds').first().boundingBox())!;
  // Not awaited yet, because the change that it waits for is caused only by the next line.
  // Awaiting it here would block the test.
  const tap = tapAfterChange(rows.nth(1).locator('..'), aim.x + aim.width / 2, aim.y + aim.height / 2);
  await end(1);
  await tap;
  await expect(page.locator('.qv-tap-shield')).toHaveCount(0);
  await expect(page.locator('.qv-odds.is-active')).toHaveCount(0);

  // The top is measured from the window's edge, which equals the distance to scroll as long as the
  // page is still at its start.
  await rows.nth(10).evaluate((row) => scrollTo(0, row.getBoundingClientRect().top));
  await expect(rows.nth(14)).toBeInViewport();
  // A handle again, because the row at index 12 has index 11 after a row above it has ended.
  const read = (await rows.nth(12).elementHandle())!;
  const topOfRead = async () => (await read.boundingBox())!.y;
  const place = await topOfRead();
  await end(1);
  await expect.poll(async () => Math.abs((await topOfRead()) - place)).toBeLessThan(2);
});

test('a page that was hidden shows the current odds when it comes back', async ({ open, control }) => {
  await control.holdTime();
  const page = await open();
  const match = await firstLiveMatch(page);
  const selection = match.primaryMarkets[0]!.selections[0]!;
  const odds = rowOf(page, match).locator('.qv-odds').first();
  await expect(odds).toHaveText(`${selection.rate.decimal}`);

  await setHidden(page, true);
  await control.changeSelection(selection.id, { odds: 44 });
  // Cuts the live connection, as happens on a sleeping phone.
  await control.troubleSockets({ cut: true });
  // Changed while the page is hidden and its connection cut. The page must end with 45.5, not with
  // the 44 from before the cut.
  await control.changeSelection(selection.id, { odds: 45.5 });
  await setHidden(page, false);
  await expect(odds).toHaveText('45.5');
});

test('a list that failed to load says so, and loads when the page is shown again', async ({ open, control }) => {
  // Ten failures rather than one, so that further attempts fail as well and the message has time
  // to appear.
  await control.failNext('matches/top/live', { times: 10, status: 500 });
  const page = await open();
  const list = page.locator('top-five-live');
  await expect(list.getByRole('alert')).toHaveText('Problemy z połączeniem');

  await control.reset();
  // The failures are over, but the list is expected to load again only through this change from
  // hidden to shown.
  await setHidden(page, true);
  await setHidden(page, false);
  await expect(list.locator('match-item').first()).toBeVisible();
  await expect(list.getByRole('alert')).toHaveCount(0);
});

for (const width of [360, 390, 412]) {
  test(`late answers shift nothing on the start page at ${width} px`, async ({ open, control, page }) => {
    await control.holdTime();
    await control.failNext('matches/top/live', { times: 2, delay: 600 });
    await control.failNext('matches/top/pre', { delay: 1200 });
    await control.failNext('slider', { delay: 900 });
    await page.setViewportSize({ width, height: 844 });
    // Has to be added before `open()`, so that the observer is there from the start of the
    // document. It adds up all shifts: 0.02 and 0.04 make 0.06, which is over the limit of 0.05.
    await page.addInitScript(() => {
      const shifts = Object.assign(window, { shifts: 0 });
      new PerformanceObserver((list) => {
        for (const entry of list.getEntries()) shifts.shifts += (entry as unknown as { value: number }).value;
      }).observe({ type: 'layout-shift', buffered: true });
    });
    await open();
    // The sum is read only once, so both late parts must have arrived before that.
    await expect(page.locator('top-five match-item').first()).toBeAttached();
    await expect(page.locator('carousel .qv-slide').first()).toBeVisible();
    expect(await page.evaluate('shifts')).toBeLessThan(0.05);
  });
}
