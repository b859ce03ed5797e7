import { DestroyRef, inject } from '@angular/core';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';

/** Keeps the bottom bar visible while the page is scrolled, until the calling component is destroyed. */
export function keepBottomMenu(): void {
  const bar = inject(MobileMenuBottomService);
  bar.setBlockBottomMenu(true);
  inject(DestroyRef).onDestroy(() => bar.setBlockBottomMenu(false));
}
