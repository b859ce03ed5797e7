import { DOCUMENT, DestroyRef, ElementRef, afterRenderEffect, inject } from '@angular/core';

/**
 * Where one key gives way to another, the focus would fall to the top of the page: it goes to the first key that came
 * instead. `state` reads what the keys depend on.
 */
export function keepFocus(state: () => unknown): void {
  const document = inject(DOCUMENT);
  const { nativeElement: keys } = inject<ElementRef<HTMLElement>>(ElementRef);
  let hadFocus = false;
  const follow = ({ target }: Event): void => {
    // A dialog only borrows the focus.
    if (!(target as Element).closest('[role=dialog]')) hadFocus = keys.contains(target as Node);
  };
  document.addEventListener('focusin', follow);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('focusin', follow));
  afterRenderEffect(() => {
    state();
    const isLost = !document.activeElement || document.activeElement === document.body;
    if (hadFocus && isLost) keys.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true });
  });
}
