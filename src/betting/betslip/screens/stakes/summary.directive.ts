import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Least height in px of the list of bets or options above the summary: with less, nobody finds his way in it. */
const LEAST_LIST = 200;
const STAKES = '.qv-sum-row:first-child, common-stakes .qv-sum-row';
/** Space that is kept free below the stake, in px. */
const GAP = 8;

/**
 * The summary keeps to the panel's lower edge while the list above it has room. Else only the stake stays there, and
 * the rest of the summary follows the last row. Which of the two it is depends on the phone's size of text, and on how
 * much there is to warn of.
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

/**
 * Scrolls a part of the summary into sight. While the stake sticks to the panel's edge, scrolling doesn't reach what is
 * below the stake: for that moment the summary doesn't stick.
 */
export function bringUp(part: HTMLElement): void {
  const summary = part.closest<HTMLElement>('.qv-sum');
  const panel = part.closest('.content');
  if (!summary || !panel || part.getBoundingClientRect().bottom <= panel.getBoundingClientRect().bottom) return;
  summary.style.position = 'static';
  part.scrollIntoView({ block: 'nearest' });
  summary.style.position = '';
}
