import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import { filter } from 'rxjs';
import { environment } from '../../environments/environment';
import { dialogOf, withoutDialog } from '../../core/dialogs/dialog-address';
import { PageMemoryService } from './page-memory.service';

/** Milliseconds during which a page is kept at its restored scroll position while its content is loading. */
const RETURN_TIME = 5000;
/** The events by which a player scrolls the page himself. */
const OWN_MOVES = ['pointerdown', 'wheel', 'keydown'];

/**
 * Scrolls a new page to its top, or to the element whose id is in the address. A step back restores the page's old
 * scroll position.
 */
@Service()
export class PageScrollManagerService {
  private readonly router = inject(Router);
  private readonly document = inject(DOCUMENT);
  private readonly memory = inject(PageMemoryService);
  private allowScroll = true;
  private returning?: AbortController;
  private last = { page: '', hadDialog: false };

  constructor() {
    history.scrollRestoration = 'manual';
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe((event) => {
        if (this.checkIfShouldScroll(event.urlAfterRedirects)) this.showPage(event.urlAfterRedirects);
        this.allowScroll = true;
      });
    // A second tap on the same link navigates nowhere. If the link leads to a part of the page, the page must still
    // scroll to that part.
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationSkipped),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe(({ url }) => {
        if (!dialogOf(this.router.parseUrl(url))) this.showPart(url);
      });
  }

  /** Keeps the next navigation from scrolling the page to its top. */
  preventScroll(): void {
    this.allowScroll = false;
  }

  scrollToTop(): void {
    const header = this.document.querySelector('header');
    if (!environment.autoScroll || !header) return;
    const calm = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.document.defaultView?.scrollTo({ top: 0, behavior: calm ? 'instant' : 'smooth' });
  }

  private showPage(address: string): void {
    const { top } = this.memory.present;
    this.returning?.abort();
    if (top) this.keepInView(() => (this.document.defaultView?.scrollTo({ top, behavior: 'instant' }), true));
    else if (!this.showPart(address) && this.allowScroll) this.scrollToTop();
    this.memory.present.top = 0;
  }

  /**
   * Scrolls to the part of the page that the address names, as soon as that part is rendered. Returns whether it is
   * rendered already.
   */
  private showPart(address: string): boolean {
    const { fragment } = this.router.parseUrl(address);
    if (!fragment) return false;
    const show = () => {
      const part = this.document.getElementById(fragment);
      part?.scrollIntoView({ behavior: 'instant' });
      return !!part;
    };
    this.keepInView(show);
    return show();
  }

  /**
   * Calls `show` whenever the page grows. `show` scrolls the page and returns whether it has found its target. Once the
   * target is found, the calls continue only until the player scrolls the page himself or `RETURN_TIME` is over.
   */
  private keepInView(show: () => boolean): void {
    this.returning?.abort();
    const returning = (this.returning = new AbortController());
    const { signal } = returning;
    const stop = () => returning.abort();
    let isShown = false;
    const growth = new ResizeObserver(() => {
      if (!show() || isShown) return;
      isShown = true;
      for (const move of OWN_MOVES) this.document.addEventListener(move, stop, { signal, passive: true });
      setTimeout(stop, RETURN_TIME);
    });
    growth.observe(this.document.documentElement);
    signal.addEventListener('abort', () => growth.disconnect());
  }

  /** Returns false if only a dialog over the page has opened or closed. */
  checkIfShouldScroll(address: string): boolean {
    const tree = this.router.parseUrl(address);
    const now = { page: this.router.serializeUrl(withoutDialog(tree, {})), hadDialog: !!dialogOf(tree) };
    const isSamePage = now.page === this.last.page && (now.hadDialog || this.last.hadDialog);
    this.last = now;
    return !isSamePage;
  }
}
