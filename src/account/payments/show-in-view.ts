import { ElementRef, Injector, afterNextRender, effect, inject } from '@angular/core';

/** Shows as much of a payment's form as there is room for, below the row that has opened it. */
export const scrollToMethod = (form: HTMLElement): void =>
  (form.closest('section') ?? form).scrollIntoView({ block: 'nearest' });

/** Scrolls to the form when it opens: below the edge of the screen, the tap would seem to have done nothing. */
export function showInView(isOpen: () => boolean): void {
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  effect(() => {
    if (isOpen()) afterNextRender(() => scrollToMethod(element), { injector });
  });
}
