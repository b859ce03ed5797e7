import { DOCUMENT, ElementRef, type Signal, computed, effect, inject } from '@angular/core';
import { ModalService } from '../../../ui/dialogs/modal.service';

const PAGE_AND_HEADER = 'main, mobile-menu';

/** While `isOpen` returns true, the elements that match `covered` ignore taps and can't be focused. */
export function makeInert(covered: string, isOpen: () => boolean): void {
  const document = inject(DOCUMENT);
  const dialogs = inject(ModalService);
  /**
   * The covered page may open a dialog, for example after a late response. The page can't be inert then, because the
   * dialog is inside it.
   */
  const hasPageDialog = computed(() => dialogs.shown().some(({ data }) => !!data.thisElement.closest(covered)));
  effect((onEnd) => {
    if (!isOpen() || hasPageDialog()) return;
    const parts = document.querySelectorAll<HTMLElement>(covered);
    for (const part of parts) part.inert = true;
    onEnd(() => parts.forEach((part) => (part.inert = false)));
  });
}

/**
 * While the panel is open, it has the focus, and the page behind it ignores taps. When the panel closes, the focus
 * returns to the page.
 */
export function layOverPage(panel: Signal<ElementRef<HTMLElement> | undefined>, isOpen: () => boolean): void {
  const document = inject(DOCUMENT);
  const betslip = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let opener: Element | null = null;

  makeInert(PAGE_AND_HEADER, isOpen);
  effect(() => {
    const element = panel()?.nativeElement;
    const { activeElement } = document;
    if (isOpen()) {
      if (!element || opener) return;
      opener = activeElement;
      element.focus({ preventScroll: true });
    } else {
      // Returns the focus to the button that opened the panel, unless the player has already focused another element.
      const isLost = !activeElement || activeElement === document.body || betslip.contains(activeElement);
      if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      opener = null;
    }
  });
}
