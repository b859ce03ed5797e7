import type { Match } from '../operator/offer/match.ts';
import { firstLiveMatch, takesBets } from './support/live-matches.ts';
import { expect, test } from './support/test.ts';

test("on a slow connection a second visit ends up with the server's data, not with the stored data", async ({
  open,
  page,
  control,
}) => {
  await control.holdTime();
  const read = async (question: string): Promise<Match[]> =>
    (await page.request.get(`/sportsbook/_api/v1/offer/matches/${question}`)).json();
  const live = await read('?is_live=true');
  const top = await firstLiveMatch(page);
  const only = live.find((match) => match.sportsGroups[0].id !== top.sportsGroups[0].id && takesBets(match));
  const sport = only!.sportsGroups[0];
  for (const match of live)
    if (match !== only && match.sportsGroups[0].id === sport.id) await control.endMatch(match.id);
  const [next] = await read(`?is_live=false&sports_groups_ids=${sport.id}`);

  await control.setSwitches({ readTime: 500 });
  const visit = async (odds: string, match: Match) => {
    await open();
    const row = page.locator('top-five-live match-item').filter({ hasText: top.participants.home }).first();
    await expect(row.locator('.qv-odds').first()).toHaveText(odds);
    await expect(row.locator('.qv-odds').first()).toBeEnabled();
    // A sport with only one live match opens that match directly. Going back returns directly to the list of sports.
    await open('/pl/zaklady-na-zywo/widok-pojedynczy');
    const entry = page.locator('live-single-view sports-group').getByText(sport.name, { exact: true }).first();
    await entry.click();
    await expect(page.locator('single-match-view')).toContainText(match.participants.home);
    await expect(page.locator('market-item .qv-odds').first()).toBeEnabled();
    await page.evaluate(() => history.back());
    await expect(entry).toBeVisible();
  };
  const selection = top.primaryMarkets[0]!.selections[0]!;
  await visit(`${selection.rate.decimal}`, only!);

  await page.goto('about:blank');
  await control.changeSelection(selection.id, { odds: 47.5 });
  await control.endMatch(only!.id);
  await control.changeMatch(next!.id, { start: true });
  await visit('47.5', next!);
});
