import { DOCUMENT, DestroyRef, ElementRef, afterRenderEffect, inject } from '@angular/core';

/**
 * When a focused button is replaced by others, the focus would be lost: this function moves it to the first of the new
 * buttons. `state` reads the signals that decide which buttons are rendered.
 */
export function keepFocus(state: () => unknown): void {
  const document = inject(DOCUMENT);
  const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
  let hadFocus = false;
  const follow = ({ target }: Event): void => {
    // A dialog takes the focus only for a while: buttons that had it before the dialog opened still count as focused.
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
