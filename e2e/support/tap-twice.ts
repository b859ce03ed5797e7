import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from '@playwright/test';

/** An impatient thumb: two taps on one spot, `gap` ms apart, whatever stands there by the second. */
export async function tapTwice(target: Locator, gap: number): Promise<void> {
  await target.click({ trial: true });
  const { mouse } = target.page();
  const { x, y, width, height } = (await target.boundingBox())!;
  await mouse.move(x + width / 2, y + height / 2);
  const tap = () => Promise.all([mouse.down(), mouse.up()]);
  // On a busy machine the first one's way back would make the gap longer.
  const first = tap();
  await wait(gap);
  await Promise.all([first, tap()]);
}
