import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Less than this of the bets or options, and nobody finds his way in them. */
const LEAST_LIST = 200;
const STAKES = '.qv-sum-row:first-child, common-stakes .qv-sum-row';
/** Below the stake, in px. */
const GAP = 8;

/**
 * The summary keeps to the thumb while the list above it has room; else only the stake does, and the rest of it follows
 * the last row. Both depend on the phone's size of text, and on how much there is to warn of.
 */
@Directive({ selector: '.qv-sum', host: { '(focusin)': 'onFocus($event)' } })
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
      const stakes = [...summary.querySelectorAll<HTMLElement>(STAKES)].map(
        (row) => row.getBoundingClientRect().bottom - summary.getBoundingClientRect().top + GAP,
      );
      const inSight = stakes.findLast((height) => height < panel.clientHeight / 2) ?? stakes[0] ?? 0;
      summary.style.setProperty('--qv-beneath', `${inSight - summary.offsetHeight}px`);
      summary.classList.toggle('is-docked', panel.clientHeight - summary.offsetHeight - listStart >= LEAST_LIST);
    });
    afterNextRender(() => {
      sizes.observe(summary);
      const panel = summary.closest('.content');
      if (panel) sizes.observe(panel);
    });
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
  }

  protected onFocus({ target }: Event): void {
    bringUp(target as HTMLElement);
  }
}

/** Scrolls a part of the summary into sight. As long as the stake is held there, scrolling alone moves nothing below it. */
export function bringUp(part: HTMLElement): void {
  const summary = part.closest<HTMLElement>('.qv-sum');
  const panel = part.closest('.content');
  if (!summary || !panel || part.getBoundingClientRect().bottom <= panel.getBoundingClientRect().bottom) return;
  summary.style.position = 'static';
  part.scrollIntoView({ block: 'nearest' });
  summary.style.position = '';
}
