import { effect, inject } from '@angular/core';
import { BackbuttonService } from '../../../../core/device/backbutton.service';

/** The way back while a dialog is open that only its own keys close: it must not move the page beneath. */
export function onBack(isOpen: () => boolean, act: () => void): void {
  const backbutton = inject(BackbuttonService);
  effect((onClose) => {
    if (!isOpen()) return;
    const layer = backbutton.subscribe(act);
    onClose(() => layer.unsubscribe());
  });
}
