import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { environment } from '../../environments/environment';
import { dialogOf, withoutDialog } from '../../core/dialogs/dialog-address';

/** Brings a new page's beginning into view. A dialog that opens or closes leaves the page where it is. */
@Service()
export class PageScrollManagerService {
  private readonly router = inject(Router);
  private readonly document = inject(DOCUMENT);
  private allowScroll = true;
  private last = { page: '', hadDialog: false };

  constructor() {
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe((event) => {
        if (this.checkIfShouldScroll(event.urlAfterRedirects) && this.allowScroll) this.scrollToTop();
        this.allowScroll = true;
      });
  }

  /** The next completed navigation doesn't scroll. */
  preventScroll(): void {
    this.allowScroll = false;
  }

  scrollToTop(): void {
    const header = this.document.querySelector('header');
    if (!environment.autoScroll || !header) return;
    const calm = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.document.defaultView?.scrollTo({ top: 0, behavior: calm ? 'instant' : 'smooth' });
  }

  /** Not when only the dialog over the page has changed. */
  checkIfShouldScroll(address: string): boolean {
    const tree = this.router.parseUrl(address);
    const now = { page: this.router.serializeUrl(withoutDialog(tree, {})), hadDialog: !!dialogOf(tree) };
    const isSamePage = now.page === this.last.page && (now.hadDialog || this.last.hadDialog);
    this.last = now;
    return !isSamePage;
  }
}
