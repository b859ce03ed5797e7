import type { Locator } from '@playwright/test';

/** An impatient thumb: two taps on one spot, `gap` ms apart, whatever stands there by the second. */
export async function tapTwice(target: Locator, gap: number): Promise<void> {
  await target.click({ trial: true });
  const page = target.page();
  const { x, y, width, height } = (await target.boundingBox())!;
  const tap = () => page.mouse.click(x + width / 2, y + height / 2);
  await tap();
  await page.waitForTimeout(gap);
  await tap();
}
