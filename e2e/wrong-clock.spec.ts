import type { Match } from '../src/records/match.model.ts';
import { BetslipPanel } from './support/betslip.ts';
import { expect, test } from './support/test.ts';

const SERVER_TIME = '2027-03-15T12:00:00Z';
const HOUR = 3_600_000;

test.use({ serverTime: SERVER_TIME, timezoneId: 'UTC' });

for (const hours of [-14, 14]) {
  test(`calendar, countdown and e-coupon are right on a device whose clock is ${hours} h off`, async ({
    control,
    open,
    page,
  }) => {
    const { now } = await control.holdTime();
    await page.clock.install({ time: now + hours * HOUR });
    await open('/pl/zaklady-na-zywo/kalendarz');
    await expect(page.locator('[calendar-day-button]').first()).toHaveText('15.03.2027');
    await expect(page.locator('[calendar-item]').first()).toContainText('12:0');

    const coming = await page.request.get('/sportsbook/_api/v1/offer/matches/?is_live=false&sports_groups_ids=5');
    const left = ({ date }: Match) => Date.parse(date) - now;
    const match = ((await coming.json()) as Match[]).find((one) => left(one) > 2 * HOUR && left(one) < 3 * HOUR)!;
    await open(`/pl/zaklady-na-zywo/conference/${match.id}`);
    const slip = new BetslipPanel(page);
    await page.locator('market-item .qv-odds').first().click();
    await slip.toggle();
    await expect(slip.rows).toContainText('Rozpoczęcie za: 02:');

    await slip.stake(slip.field('Stawka całkowita'), '15');
    const stored = page.waitForRequest('**/betslip/cache/');
    await slip.panel.getByRole('button', { name: 'e-kupon' }).click();
    const { ttl } = (await stored).postDataJSON() as { ttl: number };
    expect(Math.abs(ttl - left(match) / 1000)).toBeLessThan(60);
  });
}
