import { DOCUMENT, DestroyRef, ElementRef, afterRenderEffect, inject } from '@angular/core';

/**
 * If the focused button is replaced by other buttons, moves the focus to the first new button. `state` must read all
 * signals that decide which buttons are rendered.
 */
export function keepFocus(state: () => unknown): void {
  const document = inject(DOCUMENT);
  const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
  let hadFocus = false;
  const follow = ({ target }: Event): void => {
    // A dialog returns the focus when it closes. So focusing a dialog doesn't count as leaving the buttons.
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
