import { Directive, DestroyRef, ElementRef, afterNextRender, inject, Injector, output } from '@angular/core';
import { watchSight } from './watch-sight';

/** In pixels: rows up to this far below the screen are rendered in advance. */
const AHEAD = 600;

/**
 * Reports when more rows have to be rendered. Put it on the empty element that fills the space of the missing rows.
 * When the user scrolls near this element, it emits the height in pixels that must be filled with rows.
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
          stop();
          // A new observer reports at once if still more rows are needed. The old one would report nothing as long as
          // the element stays near the screen.
          afterNextRender(() => (stop = watch()), { injector });
        },
        AHEAD,
      );
    let stop = watch();
    inject(DestroyRef).onDestroy(() => stop());
  }
}
