import { expect, test } from './support/test.ts';

// Browsers without a mouse show scrollbars of their own width, as on many terminals.
test.use({
  edition: 'web',
  viewport: { width: 1280, height: 800 },
  launchOptions: ({ launchOptions }, use) => use({ ...launchOptions, ignoreDefaultArgs: ['--hide-scrollbars'] }),
});

test('header and betslip stay in place while a dialog or the menu hides the scrollbar', async ({ open }) => {
  const page = await open('/pl');
  await page.locator('match-item').nth(5).waitFor();
  const places = () => Promise.all(['.qv-header', '.qv-panel'].map((part) => page.locator(part).boundingBox()));
  const before = await places();
  expect(before[0]!.width).toBeLessThan(1280);
  for (const name of [/^login$/i, /^menu$/i]) {
    await page.getByRole('button', { name }).click();
    await expect(page.locator('body')).toHaveCSS('overflow-y', 'hidden');
    expect(await places()).toEqual(before);
    await page.keyboard.press('Escape');
    await expect(page.locator('body')).toHaveCSS('overflow-y', 'visible');
    expect(await places()).toEqual(before);
  }
});
