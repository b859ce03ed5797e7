import type { Locator, Page } from '@playwright/test';
import type { Match } from '../src/records/match.model.ts';
import { freePorts } from '../tools/lib/ports.ts';
import { startOperator } from '../tools/lib/processes.ts';
import { LEAGUE } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { Terminal } from './support/terminal.ts';
import { build, expect, test as base } from './support/test.ts';

const screensOf = (edition: string) =>
  base.extend({
    viewport: { width: 1920, height: 1080 },
    hasTouch: false,
    operator: async ({}, use) => {
      const operator = await startOperator(await freePorts(2), '--app', `${build}/${edition}`);
      await use(operator);
      operator.stop();
    },
  });

const offer = async ({ request }: Page, path: string): Promise<Match[]> =>
  (await request.get(`/sportsbook/_api/v1/offer/matches/${path}`)).json();
const liveMatches = (page: Page) => offer(page, '?is_live=true');
const namesOf = ({ participants: { home, away } }: Match) => `${home} - ${away}`;

const test = screensOf('tv');
const stationTest = screensOf('terminal');

test('the main screen removes ended matches and reports goals', async ({ control, page }) => {
  await control.holdTime();
  await page.goto('/');
  await expect(page).toHaveURL('/en');
  const live = page.locator('tv-live-now');
  const [first, ...others] = await offer(page, 'top/live/?limit=5');
  await expect(live).toContainText(namesOf(first!));
  expect((await live.locator('[tv-match-item]').first().boundingBox())!.height).toBe(85);
  await expect(page.locator('[soon-item]')).toHaveCount(5);
  await expect(page.locator('tv-top-five [tv-match-item]')).toHaveCount(5);

  const scorer = others[0]!;
  await control.changeMatch(scorer.id, { score: '7:6' });
  const bar = page.locator('tv-information-bar');
  await expect(bar).toContainText('7 - 6');
  await expect(bar).toContainText(scorer.participants.home);

  await control.endMatch(first!.id);
  await expect(live).not.toContainText(namesOf(first!));
  await control.endMatch(scorer.id);
  await expect(bar).not.toContainText(scorer.participants.home);
  const next = (await offer(page, 'top/live/?limit=5')).at(-1)!;
  await expect(live).toContainText(namesOf(next));
});

test('the conference view removes ended matches, and a sport with its last match', async ({ control, page }) => {
  await control.holdTime();
  await page.goto('/en/2');
  const groups = page.locator('tv-matches-group');
  const matches = await liveMatches(page);
  const sportOf = ({ sportsGroups }: Match) => sportsGroups[0]!.name;
  const sports = [...new Set(matches.map(sportOf))].map((name) => matches.filter((match) => sportOf(match) === name));
  await expect(groups).toHaveCount(2 * sports.length);
  const leaving = sports.sort((a, b) => a.length - b.length)[0]!;
  await expect(groups.filter({ hasText: namesOf(leaving[0]!) })).toHaveCount(2);
  for (const { id } of leaving) await control.endMatch(id);
  await expect(groups).toHaveCount(2 * (sports.length - 1));
});

test('the tracker moves on to the next match, and the main screen returns when there is none', async ({
  control,
  page,
}) => {
  await control.holdTime();
  const query = '?minutesToShift=5&right=matchMarkets&bottom=sportMarkets';
  const tracked = (await liveMatches(page)).filter(({ livescoreproId }) => livescoreproId);
  const tracker = page.locator('visualizations');
  // There is no sport 999, and no list has 50 matches. The screen must still show a match.
  await page.goto('/en/3?sport=999&startFrom=50');
  await expect(tracker).toBeVisible();

  await page.goto(`/en${query}`);
  await expect(page).toHaveURL(`/en/3${query}`);
  await expect(tracker).toContainText(tracked[0]!.participants.home);
  await expect(page.locator('markets-list')).toContainText(tracked[0]!.primaryMarkets[0]!.name);
  await expect(page.locator('tv-matches-group')).toContainText(namesOf(tracked[0]!));

  await control.endMatch(tracked[0]!.id);
  await expect(tracker).toContainText(tracked[1]!.participants.home);
  await expect(page.locator('tv-matches-group')).not.toContainText(namesOf(tracked[0]!));
  for (const { id } of tracked.slice(1)) await control.endMatch(id);
  await expect(page).toHaveURL(`/en${query}`);
  await expect(page.locator('[soon-item]').first()).toBeVisible();
});

test('odds appear under the title of their market, or not at all', async ({ control, page }) => {
  await control.holdTime();
  const [best] = await offer(page, 'top/pre/?limit=1');
  const [tennis] = await offer(page, '?is_live=false&sports_groups_ids=10');
  const [football] = await offer(page, '?is_live=false&sports_groups_ids=5');
  const coming = [tennis, football].map((match, index) => ({ ...match, group: best!.group, rank: 9 - index }));
  await control.failNext('top/pre/', { status: 200, body: coming, times: 1000 });
  await page.goto('/');
  const titles = page.locator('tv-top-five .qv-heads span');
  const odds = (match?: Match) =>
    page
      .locator('[tv-match-item]')
      .filter({ hasText: namesOf(match!) })
      .first()
      .locator('.qv-odds:visible');
  await expect(odds(football)).toHaveCount(3);
  await expect(odds(tennis)).toHaveCount(2);
  const left = async (place: Locator) => (await place.boundingBox())!.x;
  expect(await left(odds(tennis).last())).toBeCloseTo(await left(titles.last()), 0);

  // An upright screen has room for only one market's title.
  await page.setViewportSize({ width: 1080, height: 1920 });
  const live = await liveMatches(page);
  // The match that started first determines the market in the column. The test removes that market from another match,
  // whose row must then have no odds.
  const [open, closed] = live
    .filter(({ sportsGroups }) => sportsGroups[0]!.label === 'football')
    .sort((one, other) => Date.parse(one.date) - Date.parse(other.date));
  const body = live.map((match) =>
    match.id === closed!.id ? { ...match, primaryMarkets: match.primaryMarkets.slice(1) } : match,
  );
  await control.failNext('matches/?is_live=true', { status: 200, body, times: 1000 });
  await page.goto('/en/2');
  await expect(odds(open)).toHaveCount(3);
  await expect(odds(closed)).toHaveCount(0);
});

stationTest(
  "the top display above a cashier shows his betslip, and requests no player's data",
  async ({ context, control, page }) => {
    // Stops the stand-in server's clock, so that both taps below hit the same match.
    await control.holdTime();
    const asked: string[] = [];
    const opened = context.waitForEvent('page');
    await new Terminal(page).open();
    const topDisplay = await opened;
    await logInByRequest(page, 'kasjer');
    // Reloading the terminal's page also reloads the top display.
    const reopened = topDisplay.waitForEvent('load');
    await page.goto(LEAGUE);
    await reopened;
    topDisplay.on('request', (request) => asked.push(request.url()));
    await expect(topDisplay.locator('carousel .qv-slide').first()).toBeAttached();
    await expect(topDisplay.locator('market-results-bar-item').first()).toBeVisible();
    await topDisplay.locator('carousel').click();
    await expect(topDisplay).toHaveURL(/top-display/);

    await page.locator('match-item .qv-odds').first().click();
    const summary = topDisplay.locator('merchant-coupon-summary');
    await expect(summary).toContainText('liczba zakładów: 1');
    await expect(summary.locator('.bet')).toHaveCount(1);

    await page.locator('match-item .qv-odds').first().click();
    await expect(topDisplay.locator('carousel')).toBeVisible();

    // A betslip that is longer than the screen scrolls by itself, so that the customer sees the last bet.
    for (const match of (await page.locator('match-item').all()).slice(0, 13))
      await match.locator('.qv-odds').first().dispatchEvent('click');
    await expect(summary.locator('.bet')).toHaveCount(13);
    await expect(summary.locator('.bet').last()).toBeInViewport({ ratio: 0.9 });
    expect(asked.filter((address) => /user-api|wallet-api|payment-api|betslip/.test(address))).toEqual([]);
    expect(await topDisplay.evaluate(() => document.querySelectorAll('mobile-menu > *, betslip, coupon').length)).toBe(
      0,
    );
  },
);
