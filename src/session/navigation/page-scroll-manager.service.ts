import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { environment } from '../../environments/environment';
import { dialogOf, withoutDialog } from '../../core/dialogs/dialog-address';
import { PageMemoryService } from './page-memory.service';

/** The page's rows come after it: this long it is brought back to its place while they do. */
const RETURN_TIME = 5000;
/** What a player does to move the page himself. */
const OWN_MOVES = ['pointerdown', 'wheel', 'keydown'];

/**
 * Brings a new page's beginning into view, and after a step back the place where the page was left. A dialog that opens
 * or closes leaves the page where it is.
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
        if (this.checkIfShouldScroll(event.urlAfterRedirects)) this.showPage();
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

  private showPage(): void {
    this.returning?.abort();
    const { top } = this.memory.present;
    if (top) this.returnTo(top);
    else if (this.allowScroll) this.scrollToTop();
    this.memory.present.top = 0;
  }

  private returnTo(top: number): void {
    const { documentElement, defaultView } = this.document;
    const returning = (this.returning = new AbortController());
    const stop = () => returning.abort();
    const growth = new ResizeObserver(() => defaultView?.scrollTo({ top, behavior: 'instant' }));
    growth.observe(documentElement);
    returning.signal.addEventListener('abort', () => growth.disconnect());
    for (const move of OWN_MOVES)
      this.document.addEventListener(move, stop, { signal: returning.signal, passive: true });
    setTimeout(stop, RETURN_TIME);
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
