import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from '@playwright/test';

/** An impatient thumb: two taps on one spot, `gap` ms apart, whatever has appeared there in between. */
export async function tapTwice(target: Locator, gap: number): Promise<void> {
  await target.click({ trial: true });
  const { mouse } = target.page();
  const { x, y, width, height } = (await target.boundingBox())!;
  await mouse.move(x + width / 2, y + height / 2);
  const tap = () => Promise.all([mouse.down(), mouse.up()]);
  // Not awaited yet: on a busy machine the wait for the first tap's end would make the gap longer.
  const first = tap();
  await wait(gap);
  await Promise.all([first, tap()]);
}

/**
 * Taps a spot just after `changed` has gained or lost a row, as if the tap was meant for what was there before. The
 * page taps by itself, 60 ms later, as a tap from the test could come too late on a busy machine.
 */
export const tapOnceChanged = (changed: Locator, x: number, y: number): Promise<void> =>
  changed.evaluate(
    (element, [clientX, clientY]) =>
      new Promise<void>((done) => {
        const tap = () => {
          const click = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX, clientY });
          document.elementFromPoint(clientX!, clientY!)!.dispatchEvent(click);
          done();
        };
        new MutationObserver((changes, observer) => {
          if (!changes.some(({ type, removedNodes }) => type === 'attributes' || removedNodes.length)) return;
          observer.disconnect();
          setTimeout(tap, 60);
        }).observe(element, { childList: true, attributeFilter: ['aria-expanded'] });
      }),
    [x, y],
  );
