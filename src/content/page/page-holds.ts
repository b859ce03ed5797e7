import { DestroyRef, inject } from '@angular/core';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';

/** Keeps the bottom bar in its place while the page is scrolled. Called by a page for as long as it is open. */
export function keepBottomMenu(): void {
  const bar = inject(MobileMenuBottomService);
  bar.setBlockBottomMenu(true);
  inject(DestroyRef).onDestroy(() => bar.setBlockBottomMenu(false));
}
