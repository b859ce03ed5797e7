import { DOCUMENT, DestroyRef, ElementRef, afterRenderEffect, inject } from '@angular/core';

/**
 * When a button that has the focus gives way to another one, the focus would fall to the top of the page: it goes to
 * the first of the new buttons instead. `state` reads what decides which buttons there are.
 */
export function keepFocus(state: () => unknown): void {
  const document = inject(DOCUMENT);
  const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
  let hadFocus = false;
  const follow = ({ target }: Event): void => {
    // A dialog only borrows the focus: when it closes, the buttons count as having had it all the time.
    if (!(target as Element).closest('[role=dialog]')) hadFocus = host.contains(target as Node);
  };
  document.addEventListener('focusin', follow);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('focusin', follow));
  afterRenderEffect(() => {
    state();
    const isLost = !document.activeElement || document.activeElement === document.body;
    if (hadFocus && isLost) host.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true });
  });
}
