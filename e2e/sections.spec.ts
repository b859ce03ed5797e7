import type { Page } from '@playwright/test';
import { chooseDay } from './support/calendar.ts';
import { expect, test } from './support/test.ts';

const pressBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
const groups = (page: Page) => page.locator('sports-group:visible');
const rows = (page: Page) => page.locator('match-item:visible');
const countOf = async (page: Page, sport: string) =>
  Number(await groups(page).filter({ hasText: sport }).first().locator('b').textContent());

test('sport, region, league and match open one below the other, and the back button returns through all of them', async ({
  open,
}) => {
  const page = await open();
  await page.locator('mobile-menu-bottom').getByRole('link', { name: 'Sporty' }).click();
  for (const name of ['Piłka nożna', 'Polska', 'I liga'])
    await groups(page).getByText(name, { exact: true }).first().click();

  // Picks the fourth match, because the first ones may start during the test and leave the list.
  const team = (await rows(page).nth(3).locator('.qv-side').first().textContent())!.trim();
  await rows(page).filter({ hasText: team }).last().locator('.to-match').click();
  await expect(page.locator('single-match-view')).toContainText(team);

  await pressBack(page);
  await expect(rows(page).first()).toBeVisible();
  for (const name of ['I liga', 'Polska', 'Piłka nożna']) {
    await pressBack(page);
    await expect(groups(page).getByText(name, { exact: true }).first()).toBeVisible();
  }
  await pressBack(page);
  await expect(page.locator('page-home')).toBeVisible();
});

test('a region with a single league is skipped, both on the way there and back', async ({ open }) => {
  const page = await open('/pl/zaklady-bukmacherskie/5');
  const region = groups(page).getByText('Europa', { exact: true }).first();
  await region.click();
  await expect(rows(page).first()).toBeVisible();
  await pressBack(page);
  await expect(region).toBeVisible();
  await pressBack(page);
  await expect(page.locator('page-home')).toBeVisible();
});

test('the time filter narrows every level, until it is switched off', async ({ open }) => {
  const page = await open('/pl/zaklady-bukmacherskie');
  await expect(groups(page).first()).toBeVisible();
  const all = await countOf(page, 'Piłka nożna');
  await page.getByRole('button', { name: '24 godziny' }).click();
  await expect.poll(() => countOf(page, 'Piłka nożna')).toBeLessThan(all);

  const soon = await countOf(page, 'Piłka nożna');
  await groups(page).getByText('Piłka nożna').first().click();
  await expect(groups(page).getByText('Polska')).not.toHaveCount(0);
  expect(await page.getByRole('button', { name: '24 godziny' }).getAttribute('aria-pressed')).toBe('true');
  expect(await countOf(page, 'Polska')).toBeLessThanOrEqual(soon);

  await pressBack(page);
  await page.getByRole('button', { name: 'wszystkie' }).click();
  await expect.poll(() => countOf(page, 'Piłka nożna')).toBeGreaterThan(soon);
});

test('the calendar shows the matches of a day page by page', async ({ open }) => {
  const page = await open('/en/live/calendar');
  const matches = page.locator('[calendar-item]');
  await chooseDay(page, 1);
  await expect(page.locator('[calendar-day-button].active')).toHaveCount(1);
  await expect(matches).toHaveCount(20);

  const seen = new Set<string>();
  for (const number of ['2', '3', '4']) {
    const first = await matches.first().textContent();
    seen.add(first!);
    await page.getByRole('button', { name: number, exact: true }).click();
    await expect(matches.first()).not.toHaveText(first!);
  }
  expect(seen.size).toBe(3);
  await chooseDay(page, 2);
  await expect(page.locator('[aria-current=page]').getByText('1', { exact: true })).toBeVisible();

  await matches.first().click();
  await expect(matches).toHaveCount(0);
  await pressBack(page);
  await expect(page.locator('[calendar-day-button]').nth(2)).toHaveClass(/active/);
});

for (const [address, element] of [
  ['/pl/zaklady-na-zywo', 'live-conference-view match-item'],
  ['/en/live/single/5', 'live-matches-list match-item'],
] as const)
  test(`${address} opens directly`, async ({ open }) => {
    const page = await open(address);
    await expect(page.locator(element).first()).toBeVisible();
  });
