import { DOCUMENT, ElementRef, type Signal, computed, effect, inject } from '@angular/core';
import { ModalService } from '../../../ui/dialogs/modal.service';

/** What lies under the open panel. Dialogs and the bottom bar stay in reach. */
const BENEATH = 'main, mobile-menu';

/** What an open layer covers takes neither taps nor focus until it has gone. */
export function holdBeneath(covered: string, isOpen: () => boolean): void {
  const document = inject(DOCUMENT);
  const dialogs = inject(ModalService);
  /** A page may open a dialog of its own late, when its answer comes. */
  const hasPageDialog = computed(() => dialogs.shown().some(({ data }) => !!data.thisElement.closest(covered)));
  effect((onEnd) => {
    if (!isOpen() || hasPageDialog()) return;
    const parts = document.querySelectorAll<HTMLElement>(covered);
    for (const part of parts) part.inert = true;
    onEnd(() => parts.forEach((part) => (part.inert = false)));
  });
}

/** Makes a panel over the page a layer of its own. */
export function layOverPage(panel: Signal<ElementRef<HTMLElement> | undefined>, isOpen: () => boolean): void {
  const document = inject(DOCUMENT);
  const betslip = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let opener: Element | null = null;

  holdBeneath(BENEATH, isOpen);
  effect(() => {
    const element = panel()?.nativeElement;
    const { activeElement } = document;
    if (isOpen()) {
      if (!element || opener) return;
      opener = activeElement;
      element.focus({ preventScroll: true });
    } else {
      // Who has gone on to another key stays there.
      const isLost = !activeElement || activeElement === document.body || betslip.contains(activeElement);
      if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      opener = null;
    }
  });
}
