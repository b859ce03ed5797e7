import type { Page } from '@playwright/test';
import { expect } from './test.ts';

/** Waits for the day's matches: until they come, the pages below the list are still those of the day before. */
export async function chooseDay(page: Page, index: number): Promise<void> {
  const first = page.locator('[calendar-item]').first();
  const before = await first.textContent();
  await page.locator('[calendar-day-button]').nth(index).click();
  await expect(first).not.toHaveText(before!);
}
