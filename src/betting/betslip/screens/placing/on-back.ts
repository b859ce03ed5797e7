import { effect, inject } from '@angular/core';
import { BackbuttonService } from '../../../../core/device/backbutton.service';

/** While `isOpen` returns true, the back button calls `act` instead of leaving the page. */
export function onBack(isOpen: () => boolean, act: () => void): void {
  const backbutton = inject(BackbuttonService);
  effect((onClose) => {
    if (!isOpen()) return;
    const layer = backbutton.subscribe(act);
    onClose(() => layer.unsubscribe());
  });
}
