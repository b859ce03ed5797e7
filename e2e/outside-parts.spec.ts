import type { Match } from '../src/records/match.model.ts';
import type { SystemSettings } from '../src/records/system-settings.model.ts';
import { expect, test } from './support/test.ts';

test.use({ edition: 'web' });

const TRACKER = 'https://tracker.outside.test';
const CHAT = 'https://chat.test';

test('the match tracker and the chat work from other hosts', async ({ page, open, operator }) => {
  await page.route(/^https:\/\/(tracker\.outside|chat)\.test\//, async (route) => {
    const { pathname, search } = new URL(route.request().url());
    const response = await route.fetch({ url: operator.url + pathname + search });
    await route.fulfill({ response, headers: { ...response.headers(), 'access-control-allow-origin': '*' } });
  });
  await page.route('**/system/settings/*', async (route) => {
    const response = await route.fetch();
    const settings = (await response.json()) as SystemSettings;
    settings.integrations.liveVisualisation!.baseUrl = `${TRACKER}/site/tracker.js`;
    await route.fulfill({ response, json: settings });
  });
  await page.addInitScript((chat) => {
    globalThis.quorvaInstallation = {
      scripts: ['https://*.outside.test'],
      liveChat: { scriptUrl: `${chat}/site/chat.js`, buttonId: 'demo' },
    };
  }, CHAT);

  const list = await page.request.get('/sportsbook/_api/v1/offer/matches/?is_live=true');
  const { id, participants } = ((await list.json()) as Match[]).find(({ livescoreproId }) => livescoreproId)!;
  await open(`/pl/zaklady-na-zywo/conference/${id}`);
  await page.getByRole('button', { name: 'Wizualizacja' }).click();
  await expect(page.locator('visualizations')).toContainText(participants.home);

  await open('/pl/pomoc');
  await page.getByRole('button', { name: 'czat na żywo' }).click();
  await expect(page.getByRole('dialog', { name: 'Czat' })).toContainText('W czym możemy pomóc?');
});
