import { ElementRef, Injector, afterNextRender, effect, inject } from '@angular/core';

/** Scrolls to the component when it opens: below the edge of the screen, the tap would seem to have done nothing. */
export function showInView(isOpen: () => boolean): void {
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  effect(() => {
    if (isOpen()) afterNextRender(() => element.scrollIntoView({ block: 'nearest' }), { injector });
  });
}
