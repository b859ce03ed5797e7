import { ElementRef, Injector, afterNextRender, effect, inject } from '@angular/core';

/** Shows as much of a payment's form as there is room for, below the row that has opened it. */
export function scrollToMethod(form: HTMLElement): void {
  const method = form.closest('section') ?? form;
  // Clear of the bars at both edges of the screen.
  method.style.scrollMarginBlock = '3.75rem 3.75rem';
  method.scrollIntoView({ block: 'nearest' });
}

/** Scrolls to the form when it opens: below the edge of the screen, the tap would seem to have done nothing. */
export function showInView(isOpen: () => boolean): void {
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  effect(() => {
    if (isOpen()) afterNextRender(() => scrollToMethod(element), { injector });
  });
}
