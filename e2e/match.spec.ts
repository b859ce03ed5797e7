import type { Page } from '@playwright/test';
import type { Market } from '../src/records/market.model.ts';
import type { Match } from '../operator/offer/match.ts';
import { BetslipPanel } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { expect, test as base } from './support/test.ts';

type FullMatch = Match & { markets: Market[] };
const offer = '/sportsbook/_api/v1/offer/matches/';

async function read<Answer>(page: Page, address: string): Promise<Answer> {
  return (await page.request.get(offer + address)).json() as Promise<Answer>;
}

/**
 * Each test starts on the page of the live football match with the most markets. Nothing changes until the test changes
 * it.
 */
const test = base.extend<{ match: FullMatch }>({
  match: async ({ control, open, page }, use) => {
    await control.holdTime();
    const live = await read<Match[]>(page, '?is_live=true&sports_groups_ids=5');
    const { id } = live.reduce((most, one) => (one.marketsCount > most.marketsCount ? one : most));
    await open(`/pl/zaklady-na-zywo/conference/${id}`);
    await expect(page.locator('market-item').first()).toBeVisible();
    await use(await read<FullMatch>(page, `full/${id}`));
  },
});

/** Finds a market on the page by its name and its first selection, as several markets may share a name. */
const itemOf = (page: Page, { name, selections }: Market) =>
  page
    .locator('market-item')
    .filter({ has: page.getByRole('heading', { name, exact: true }) })
    .filter({ has: page.getByText(selections[0]!.name, { exact: true }) });
const topOf = async (page: Page, market: Market) => Math.round((await itemOf(page, market).boundingBox())!.y);

test('the open group and the scroll position stay while markets close, open and move', async ({
  page,
  match,
  control,
}) => {
  const groupOf = (market: Market) => market.marketGroup!.id;
  const main = match.markets.filter((market) => groupOf(market) === groupOf(match.markets[0]!));
  const others = match.markets.filter((market) => !main.includes(market));
  const longest = others.map((market) => others.filter((one) => groupOf(one) === groupOf(market)));
  const group = longest.reduce((most, one) => (one.length > most.length ? one : most));
  const [above, read] = [group[0]!, group[2]!];
  const tab = page.getByRole('tab', { name: read.marketGroup!.name });
  await tab.click();
  await expect(tab).toHaveAttribute('aria-selected', 'true');
  await itemOf(page, read).evaluate((item) => scrollBy(0, item.getBoundingClientRect().top - 100));
  const place = await topOf(page, read);
  const stays = () => expect.poll(async () => Math.abs((await topOf(page, read)) - place)).toBeLessThan(2);

  for (const { id } of main) await control.changeMarket(id, { visible: false });
  await expect(page.getByRole('tab', { name: main[0]!.marketGroup!.name })).toBeHidden();
  await expect(tab).toHaveAttribute('aria-selected', 'true');
  await stays();
  await control.changeMarket(above.id, { visible: false });
  await expect(itemOf(page, above)).toBeHidden();
  await stays();
  await control.changeMarket(above.id, { visible: true });
  await expect(itemOf(page, above)).toBeAttached();
  await stays();

  const odds = itemOf(page, read).locator('.qv-odds').first();
  await control.changeSelection(read.selections[0]!.id, { odds: 47.5 });
  await expect(odds).toContainText('47.5');
  await control.changeMarket(read.id, { suspended: true });
  await expect(odds).toBeDisabled();
  await control.changeMatch(match.id, { score: '7:5' });
  await expect(page.locator('.qv-board-score')).toContainText('7 : 5');
  await stays();
});

test('a swipe far down the page opens the next group at its top', async ({ page, match: _ }) => {
  const tabs = page.getByRole('tab');
  await tabs.nth(1).click();
  await page.locator('market-item').nth(3).scrollIntoViewIfNeeded();
  await page.mouse.wheel(0, 800);
  await expect(tabs.nth(1)).not.toBeInViewport();
  await page.mouse.move(300, 500);
  await page.mouse.down();
  await page.mouse.move(80, 500);
  await page.mouse.up();
  await expect(tabs.nth(2)).toHaveAttribute('aria-selected', 'true');
  await expect(tabs.nth(2)).toBeInViewport();
  await expect(page.locator('market-item').first()).toBeInViewport();
});

test('a bet can be placed on a market that has just opened', async ({ page, match, control, open }) => {
  await logInByRequest(page);
  await open(`/pl/zaklady-na-zywo/conference/${match.id}`);
  const market = await control.addMarket(match.id, 'Kolor butów bramkarza', [
    { name: 'Zielone', odds: 2.5 },
    { name: 'Inne', odds: 1.5 },
  ]);
  await page.getByRole('tab', { name: market.marketGroup!.name }).click();
  const odds = page.getByRole('button', { name: 'Zielone 2.5' });
  await odds.click();
  await expect(odds).toHaveAttribute('aria-pressed', 'true');

  const slip = new BetslipPanel(page);
  const before = (await slip.coupons()).length;
  await slip.toggle();
  await slip.stake(slip.field('Stawka całkowita'), '10');
  await slip.placeButton.click();
  await expect(page.getByRole('dialog', { name: 'Twój zakład został postawiony' })).toBeVisible();
  expect(await slip.coupons()).toHaveLength(before + 1);
});

test('a finished match says so; neither it nor a withdrawn one takes bets', async ({ page, match, control, open }) => {
  await control.endMatch(match.id, { score: '3:2' });
  await expect(page.locator('.qv-board-top')).toContainText('zakończony');
  await expect(page.locator('.qv-board-score')).toContainText('3 : 2');
  const odds = page.locator('market-item .qv-odds');
  await expect(odds).toHaveCount(0);

  const [coming] = await read<Match[]>(page, '?is_live=false&sports_groups_ids=10');
  await open(`/pl/zaklady-na-zywo/conference/${coming!.id}`);
  await expect(odds.first()).toBeEnabled();
  await control.changeMatch(coming!.id, { suspended: true });
  await expect(odds.first()).toBeDisabled();
  await control.changeMatch(coming!.id, { visible: false });
  await expect(odds).toHaveCount(0);
});

test('the page survives a lost connection, and catches up on missed updates after it', async ({
  page,
  match,
  control,
}) => {
  await control.troubleSockets({ cut: true, refuseFor: 3000 });
  await control.changeMatch(match.id, { score: '6:6' });
  await control.changeMarket(match.markets[0]!.id, { visible: false });
  await expect(page.locator('.qv-board-score')).toContainText('6 : 6');
  await expect(itemOf(page, match.markets[0]!)).toBeHidden();
  await expect(page).not.toHaveURL(/404/);
});

test('only the tracker can resize its frame, and the page works without the tracker', async ({
  page,
  open,
  control,
}) => {
  await control.holdTime();
  const tracked = (await read<Match[]>(page, '?is_live=false')).find(({ scoreframeId }) => scoreframeId);
  const address = `/pl/zaklady-na-zywo/conference/${tracked!.id}`;
  const frame = page.locator('visualizations iframe');
  const height = async () => (await frame.boundingBox())?.height;
  await open(address);
  await page.getByRole('button', { name: 'Wizualizacja' }).click();
  await expect(page.frameLocator('visualizations iframe').getByText(tracked!.participants.home)).toBeVisible();
  await expect.poll(height).toBeGreaterThan(240);
  const own = await height();
  await page.evaluate(() => postMessage({ eventName: 'resize', eventData: { height: { total: 9 } } }, '*'));
  await page.waitForTimeout(200);
  expect(await height()).toBe(own);

  await page.route('**/mobile-app-softnet*', (route) => route.abort());
  await open(address);
  await expect(frame).toBeVisible();
  expect(await height()).toBe(140);
  await page.locator('market-item .qv-odds').first().click();
  await expect(page.locator('market-item .qv-odds').first()).toHaveAttribute('aria-pressed', 'true');
});

test("a match without an outside tracker has the app's own animation, which shows what happens", async ({
  page,
  open,
  control,
}) => {
  await control.holdTime();
  const live = await read<Match[]>(page, '?is_live=true&sports_groups_ids=5');
  const { id } = live.find(({ livescoreproId }) => !livescoreproId)!;
  await control.playEvent(id, 'attack', 1);
  await open(`/pl/zaklady-na-zywo/conference/${id}`);
  await page.getByRole('button', { name: 'Wizualizacja' }).click();
  const redDots = () =>
    page.locator('visualizations canvas').evaluate((canvas: HTMLCanvasElement) => {
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      let count = 0;
      for (let at = 0; at < data.length; at += 4) if (data[at]! > 200 && data[at + 1]! < 90) count++;
      return count;
    });
  expect(await redDots()).toBe(0);
  await control.playEvent(id, 'red_card', 1);
  await expect.poll(redDots).toBeGreaterThan(20);
  await control.changeMatch(id, { tracked: true });
  await expect(page.locator('visualizations iframe')).toBeVisible();
  await expect(page.locator('visualizations canvas')).toBeVisible();
});
