/*
 * Checks what the odds and the notice about the connection do while the page can't reach the
 * server, and how they recover. Trouble comes from two sides: `control` cuts sockets or makes
 * requests fail, while `context.setOffline` takes the whole browser context off the network. The
 * tests first bring the page into a working state and only then break something. Each change of
 * odds uses a new number, so an old value on screen can't pass for the new one.
 */
import { firstLiveMatch } from './support/live-matches.ts';
import { expect, test } from './support/test.ts';

test('the odds are up to date again after 20 s without a connection, and after the app was paused', async ({
  open,
  control,
}) => {
  await control.holdTime();
  const page = await open();
  const match = await firstLiveMatch(page);
  const { id } = match.primaryMarkets[0]!.selections[0]!;
  const row = page.locator('top-five-live match-item').filter({ hasText: match.participants.home });
  const odds = row.locator('.qv-odds').first();
  // Shows that changes arrive while the connection works, before it is broken.
  await control.changeSelection(id, { odds: 41 });
  await expect(odds).toHaveText('41');

  await control.troubleSockets({ cut: true, refuseFor: 20_000 });
  await control.changeSelection(id, { odds: 42 });
  // New connections are refused for 20 s, so a limit of 45 s leaves about 25 s to connect and
  // catch up.
  await expect(odds).toHaveText('42', { timeout: 45_000 });

  await page.evaluate(() => document.dispatchEvent(new Event('pause')));
  // Called without any trouble, only to read the number of connections. It must reach 0 before the
  // odds change, or the page could still receive 43 before it resumes.
  await expect.poll(async () => (await control.troubleSockets({})).connections).toBe(0);
  await control.changeSelection(id, { odds: 43 });
  await page.evaluate(() => document.dispatchEvent(new Event('resume')));
  await expect(odds).toHaveText('43');
});

test("odds that the server has not confirmed can't be tapped, and are updated once it answers", async ({
  open,
  control,
}) => {
  await control.holdTime();
  const page = await open();
  const match = await firstLiveMatch(page);
  const { id } = match.primaryMarkets[0]!.selections[0]!;
  const odds = page
    .locator('top-five-live match-item')
    .filter({ hasText: match.participants.home })
    .locator('.qv-odds')
    .first();
  const notice = page.getByRole('alert').filter({ hasText: 'Problemy z połączeniem' });
  await expect(odds).toBeEnabled();

  // The live connection comes back while requests for matches still fail. Odds can't be tapped until the server has
  // confirmed them.
  await control.failNext('offer/matches', { times: 1000, status: 502 });
  await control.troubleSockets({ cut: true });
  await control.changeSelection(id, { odds: 41 });
  await expect(odds).toBeDisabled({ timeout: 10_000 });
  await expect(notice).toBeVisible({ timeout: 10_000 });
  await control.reset();
  await control.holdTime();
  await expect(odds).toHaveText('41', { timeout: 20_000 });
  await expect(odds).toBeEnabled();
  await expect(notice).toBeHidden();

  await control.changeSelection(id, { odds: 42 });
  // The failures begin before the page is opened again, so its requests for matches fail from the
  // start.
  await control.failNext('offer/matches', { times: 1000, status: 502 });
  await open();
  // This needs a button to exist. The list is thus expected to show earlier odds that can't be
  // tapped, rather than nothing.
  await expect(odds).toBeDisabled();
  await expect(odds).not.toHaveText('42');
  await expect(notice).toBeVisible({ timeout: 10_000 });
  await control.reset();
  await expect(odds).toBeEnabled({ timeout: 20_000 });
  await expect(notice).toBeHidden();
});

test('a list that fails to load offline says so only once, with a button to try again', async ({ open, context }) => {
  const page = await open('/pl/zaklady-bukmacherskie');
  const sport = page.locator('main sports-group').first();
  await sport.waitFor();
  await context.setOffline(true);
  const notice = page.locator('page-frame connection-notice').getByText('Problemy z połączeniem');
  await expect(notice).toBeVisible();
  await sport.click();
  await expect(page.locator('main').getByRole('button', { name: 'Spróbuj ponownie' })).toBeVisible();
  await expect(notice).toBeHidden();
  // `toBeHidden` also passes for an element that was removed. This check makes sure that the
  // notice is only hidden.
  await expect(notice).toBeAttached();
});

test.describe('in a wide window', () => {
  test.use({ edition: 'web', viewport: { width: 1280, height: 800 } });

  test('the notice about the connection leaves the betslip free', async ({ open, context }) => {
    const page = await open('/pl');
    const slip = (await page.locator('.qv-panel').boundingBox())!;
    await context.setOffline(true);
    const notice = (await page.locator('page-frame connection-notice p').boundingBox())!;
    // The edges may touch: a notice from 0 to 900 passes beside a betslip that starts at 900.
    expect(notice.x + notice.width).toBeLessThanOrEqual(slip.x);
  });

  test('the notice stays while the betslip shows odds, even if the page has failed to load', async ({
    open,
    context,
  }) => {
    // The chosen odds have to survive the opening of another page, since they are what keeps the
    // notice visible at the end.
    await (await open('/pl')).locator('rate-button button:enabled').first().click();
    const page = await open('/pl/zaklady-bukmacherskie');
    const sport = page.locator('main sports-group').first();
    await sport.waitFor();
    await context.setOffline(true);
    await sport.click();
    await expect(page.locator('main').getByRole('button', { name: 'Spróbuj ponownie' })).toBeVisible();
    await expect(page.locator('page-frame connection-notice p')).toBeVisible();
  });
});
