import type { Page } from '@playwright/test';
import { expect } from './test.ts';

/**
 * Chooses a day and waits for its matches. Until they have loaded, the page numbers below the list are still those of
 * the day that was shown before.
 */
export async function chooseDay(page: Page, index: number): Promise<void> {
  const first = page.locator('[calendar-item]').first();
  const before = await first.textContent();
  await page.locator('[calendar-day-button]').nth(index).click();
  await expect(first).not.toHaveText(before!);
}
