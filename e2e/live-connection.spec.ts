import type { Match } from '../operator/offer/match.ts';
import { expect, test } from './support/test.ts';

test('20 s without a connection end in the present odds, and pauses too', async ({ open, control }) => {
  await control.holdTime();
  const page = await open();
  const answer = await page.request.get('/sportsbook/_api/v1/offer/matches/top/live/?limit=5');
  const [match] = (await answer.json()) as [Match];
  const { id } = match.primaryMarkets[0]!.selections[0]!;
  const row = page.locator('top-five-live match-item').filter({ hasText: match.participants.home });
  const odds = row.locator('.qv-odds').first();
  await control.changeSelection(id, { odds: 41 });
  await expect(odds).toHaveText('41');

  await control.troubleSockets({ cut: true, refuseFor: 20_000 });
  await control.changeSelection(id, { odds: 42 });
  await expect(odds).toHaveText('42', { timeout: 45_000 });

  await page.evaluate(() => document.dispatchEvent(new Event('pause')));
  await expect.poll(async () => (await control.troubleSockets({})).connections).toBe(0);
  await control.changeSelection(id, { odds: 43 });
  await page.evaluate(() => document.dispatchEvent(new Event('resume')));
  await expect(odds).toHaveText('43');
});
