import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import { filter } from 'rxjs';
import { environment } from '../../environments/environment';
import { dialogOf, withoutDialog } from '../../core/dialogs/dialog-address';
import { PageMemoryService } from './page-memory.service';

/**
 * For so many milliseconds after a step back the page is kept at its old scroll position, while its rows are loading.
 */
const RETURN_TIME = 5000;
/** The events by which a player scrolls the page himself. */
const OWN_MOVES = ['pointerdown', 'wheel', 'keydown'];

/**
 * Scrolls a new page to its top, or to the part that its address names. After a step back it restores the page's old
 * scroll position. A dialog that opens or closes doesn't scroll the page.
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
    // A second tap on a link to a part of the page opens nothing, but the player still wants to see that part.
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationSkipped),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe(({ url }) => {
        if (!dialogOf(this.router.parseUrl(url))) this.showPart(url);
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

  private showPage(address: string): void {
    const { top } = this.memory.present;
    this.returning?.abort();
    if (top) this.keepInView(() => (this.document.defaultView?.scrollTo({ top, behavior: 'instant' }), true));
    else if (!this.showPart(address) && this.allowScroll) this.scrollToTop();
    this.memory.present.top = 0;
  }

  /**
   * Scrolls to the part of the page that the address names, now or as soon as that part is rendered. Returns whether it
   * already is.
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
   * Calls `show` again whenever the page grows, until the player scrolls the page himself. `show` returns whether there
   * was anything to show.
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

  /** False when only the dialog over the page has changed. */
  checkIfShouldScroll(address: string): boolean {
    const tree = this.router.parseUrl(address);
    const now = { page: this.router.serializeUrl(withoutDialog(tree, {})), hadDialog: !!dialogOf(tree) };
    const isSamePage = now.page === this.last.page && (now.hadDialog || this.last.hadDialog);
    this.last = now;
    return !isSamePage;
  }
}
