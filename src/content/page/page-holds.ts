import { DestroyRef, inject } from '@angular/core';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';
import { AuthorizationService } from '../../session/authorization.service';

/** Nobody is asked to accept new terms while reading them. Called by a page for as long as it is open. */
export function letNewTermsRest(): void {
  const session = inject(AuthorizationService);
  session.disableNewTermsModal();
  // The next page may hold them back as well, and is made just after this one has gone.
  inject(DestroyRef).onDestroy(() => queueMicrotask(() => session.enableNewTermsModal()));
}

/** Keeps the bottom bar in its place while the page is scrolled. Called by a page for as long as it is open. */
export function keepBottomMenu(): void {
  const bar = inject(MobileMenuBottomService);
  bar.setBlockBottomMenu(true);
  inject(DestroyRef).onDestroy(() => bar.setBlockBottomMenu(false));
}
