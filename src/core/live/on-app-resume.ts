import { DOCUMENT, DestroyRef, inject } from '@angular/core';

/**
 * Runs `refresh` every time the page is shown again, until the component that asked for it is destroyed. Call it in
 * the constructor.
 */
export function onAppResume(refresh: () => void): void {
  const document = inject(DOCUMENT);
  let isShown = !document.hidden;
  const listener = () => {
    const hasReturned = !isShown && !document.hidden;
    isShown = !document.hidden;
    if (hasReturned) refresh();
  };
  document.addEventListener('visibilitychange', listener);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', listener));
}
