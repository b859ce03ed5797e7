import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Less than this of the bets or options, and nobody finds his way in them. */
const LEAST_LIST = 200;

/**
 * The summary keeps to the thumb while the list above it has room; else it follows the last row, and all of the panel
 * scrolls as one. Both depend on the phone's size of text, and on how much there is to warn of.
 */
@Directive({ selector: '.qv-sum' })
export class SummaryDirective {
  constructor() {
    const summary = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const sizes = new ResizeObserver(() => {
      const panel = summary.closest('.content');
      const list = [...(panel?.querySelectorAll('.sb-betslip-bets, betslip-systems') ?? [])].find(
        ({ clientHeight }) => clientHeight,
      );
      if (!panel || !list) return;
      const listStart = list.getBoundingClientRect().top - panel.getBoundingClientRect().top + panel.scrollTop;
      summary.classList.toggle('is-docked', panel.clientHeight - summary.offsetHeight - listStart >= LEAST_LIST);
    });
    afterNextRender(() => {
      sizes.observe(summary);
      const panel = summary.closest('.content');
      if (panel) sizes.observe(panel);
    });
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
  }
}
