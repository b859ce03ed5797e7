import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Minimum height in px of the list above the summary. A shorter list would be hard to use. */
const LEAST_LIST = 200;
const STAKES = '.qv-sum-row:first-child, common-stakes .qv-sum-row';
/** Space below the stake, in px. */
const GAP = 8;

/**
 * Makes the summary stick to the bottom of the panel if there is enough room for the list above. Otherwise, for example
 * with large text, only the stake sticks there.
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
    scrollIntoSight(target as HTMLElement);
  }
}

/**
 * Scrolls an element of the summary into view. A sticky summary doesn't scroll, so it stops being sticky for a moment.
 */
export function scrollIntoSight(part: HTMLElement): void {
  const summary = part.closest<HTMLElement>('.qv-sum');
  const panel = part.closest('.content');
  if (!summary || !panel || part.getBoundingClientRect().bottom <= panel.getBoundingClientRect().bottom) return;
  summary.style.position = 'static';
  part.scrollIntoView({ block: 'nearest' });
  summary.style.position = '';
}
