import { Directive, DestroyRef, ElementRef, afterNextRender, inject, Injector, output } from '@angular/core';
import { watchSight } from './watch-sight';

/** How far below the screen rows are made ahead of the scrolling finger, in pixels. */
const AHEAD = 600;

/**
 * Stands in place of the rows that aren't drawn yet, at their full height. Tells how many pixels of this space are on
 * the screen or close below it, again after each drawing, until there are none.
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
    const watch = () =>
      watchSight(
        element,
        ({ isIntersecting, rootBounds, boundingClientRect }) => {
          if (!isIntersecting) return;
          this.rowsInReach.emit((rootBounds?.bottom ?? innerHeight + AHEAD) - boundingClientRect.top);
          // The browser tells only of changes, and the remaining rows may still be in reach: the watch begins anew.
          stop();
          afterNextRender(() => (stop = watch()), { injector });
        },
        AHEAD,
      );
    let stop = watch();
    inject(DestroyRef).onDestroy(() => stop());
  }
}
