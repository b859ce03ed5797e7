import { Directive, DestroyRef, ElementRef, afterNextRender, inject, Injector, output } from '@angular/core';
import { watchSight } from './watch-sight';

/** How far below the screen rows are rendered in advance while the player scrolls, in pixels. */
const AHEAD = 600;

/**
 * A placeholder for the rows that aren't rendered yet, with their full height. Emits how many pixels of it are on the
 * screen or close below it, again after each render, until there are none.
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
          // The browser reports only changes, but the remaining rows may still be in reach: a new observer reports
          // them.
          stop();
          afterNextRender(() => (stop = watch()), { injector });
        },
        AHEAD,
      );
    let stop = watch();
    inject(DestroyRef).onDestroy(() => stop());
  }
}
