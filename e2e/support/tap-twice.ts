import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from '@playwright/test';

/** Taps the same spot twice, `gap` ms apart, even if another element has appeared there after the first tap. */
export async function tapTwice(target: Locator, gap: number): Promise<void> {
  await target.click({ trial: true });
  const { mouse } = target.page();
  const { x, y, width, height } = (await target.boundingBox())!;
  await mouse.move(x + width / 2, y + height / 2);
  const tap = () => Promise.all([mouse.down(), mouse.up()]);
  // The first tap isn't awaited here: on a busy machine, waiting for it would lengthen the gap between the taps.
  const first = tap();
  await wait(gap);
  await Promise.all([first, tap()]);
}

/**
 * Taps the page 60 ms after `watched` has changed, like a player who hasn't noticed the change yet. `watched` can be a
 * list that loses a row, or a button that opens or closes a section. A script in the page makes the tap, because a tap
 * by the test itself might come too late.
 */
export const tapAfterChange = (watched: Locator, x: number, y: number): Promise<void> =>
  watched.evaluate(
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
