import { DOCUMENT, ElementRef, type Signal, computed, effect, inject } from '@angular/core';
import { ModalService } from '../../../ui/dialogs/modal.service';

/** Parts of the page that lie under the open betslip. Dialogs and the bottom bar stay in reach. */
const BENEATH = 'main, mobile-menu';

/** The parts of the page that an open layer covers take neither taps nor focus until the layer has gone. */
export function makeInert(covered: string, isOpen: () => boolean): void {
  const document = inject(DOCUMENT);
  const dialogs = inject(ModalService);
  /** A covered page may still open a dialog of its own, when a late answer comes: that dialog must take taps. */
  const hasPageDialog = computed(() => dialogs.shown().some(({ data }) => !!data.thisElement.closest(covered)));
  effect((onEnd) => {
    if (!isOpen() || hasPageDialog()) return;
    const parts = document.querySelectorAll<HTMLElement>(covered);
    for (const part of parts) part.inert = true;
    onEnd(() => parts.forEach((part) => (part.inert = false)));
  });
}

/**
 * An open panel over the page takes the focus and lets no tap through to the page. When it closes, the focus returns to
 * the page.
 */
export function layOverPage(panel: Signal<ElementRef<HTMLElement> | undefined>, isOpen: () => boolean): void {
  const document = inject(DOCUMENT);
  const betslip = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let opener: Element | null = null;

  makeInert(BENEATH, isOpen);
  effect(() => {
    const element = panel()?.nativeElement;
    const { activeElement } = document;
    if (isOpen()) {
      if (!element || opener) return;
      opener = activeElement;
      element.focus({ preventScroll: true });
    } else {
      // The focus goes back to the button that opened the panel, unless the player has focused something else
      // meanwhile.
      const isLost = !activeElement || activeElement === document.body || betslip.contains(activeElement);
      if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      opener = null;
    }
  });
}
