import { DOCUMENT, DestroyRef, inject } from '@angular/core';

/**
 * Calls `refresh` each time the hidden page becomes visible again, until the component is destroyed. Call this in the
 * component's constructor.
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
