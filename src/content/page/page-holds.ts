import { DestroyRef, inject } from '@angular/core';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';

/** Keeps the bottom bar in its place while the page is scrolled, until the page that has called this closes. */
export function keepBottomMenu(): void {
  const bar = inject(MobileMenuBottomService);
  bar.setBlockBottomMenu(true);
  inject(DestroyRef).onDestroy(() => bar.setBlockBottomMenu(false));
}
