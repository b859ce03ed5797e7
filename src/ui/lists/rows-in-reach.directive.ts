import { Directive, DestroyRef, ElementRef, afterNextRender, inject, Injector, output } from '@angular/core';

/** How far below the screen rows are made ahead of the scrolling finger. */
const AHEAD = 600;

/**
 * Stands in place of the rows that aren't drawn yet, at their full height. Says how many pixels of them have come into
 * reach, again after every drawing, until none are left in it.
 */
@Directive({ selector: '[rowsInReach]' })
export class RowsInReachDirective {
  readonly rowsInReach = output<number>();

  constructor() {
    const element: HTMLElement = inject(ElementRef).nativeElement;
    const injector = inject(Injector);
    if (typeof IntersectionObserver === 'undefined') {
      afterNextRender(() => this.rowsInReach.emit(Infinity));
      return;
    }
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (!entry?.isIntersecting) return;
        this.rowsInReach.emit((entry.rootBounds?.bottom ?? innerHeight + AHEAD) - entry.boundingClientRect.top);
        // The observer reports changes only, and the rest may still be in reach.
        observer.unobserve(element);
        afterNextRender(() => observer.observe(element), { injector });
      },
      { rootMargin: `${AHEAD}px 0px` },
    );
    observer.observe(element);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
