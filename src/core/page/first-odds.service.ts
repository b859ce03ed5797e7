import { DestroyRef, Injector, Service, inject, onIdle, runInInjectionContext, signal } from '@angular/core';
import { NavigationEnd, NavigationError, Router, UrlSerializer } from '@angular/router';
import { filter, takeWhile } from 'rxjs';
import { pageOf } from '../dialogs/dialog-address';

const START_PAGE = '/pl';
/** In ms: the longest time that the rest of the page waits for the first odds. */
const TIMEOUT = 3000;
/** In ms: the longest wait for a frame. The browser renders no frames while the page is hidden. */
const FRAME_TIMEOUT = 100;

/** Parts of the app that are rendered after the start page's first odds, one after another in this order. */
const PARTS = ['services', 'other cards', 'header', 'frame', 'slides', 'live'] as const;
type Part = (typeof PARTS)[number];

/**
 * Makes the start page's odds appear first, and the other parts of the app after them. If the app starts on another
 * page, the other parts wait only until that page has opened.
 */
@Service()
export class FirstOdds {
  private readonly drawn = signal(false);
  private readonly waiting = new Map<Part, () => void>();
  private readonly turns = new Map(
    PARTS.map((part) => [part, new Promise<void>((resolve) => this.waiting.set(part, resolve))]),
  );
  private settle: () => void = () => undefined;

  readonly areDrawn = this.drawn.asReadonly();
  /** True when the wait for the first odds has ended. */
  isOver = false;
  private readonly injector = inject(Injector);
  private readonly app = inject(DestroyRef);
  /**
   * Resolves when everything is rendered and the device is idle. Await it before work that the player doesn't need yet.
   */
  readonly idle = new Promise<void>((resolve) => (this.settle = resolve)).then(() =>
    runInInjectionContext(this.injector, () => onIdle()),
  );

  constructor() {
    const serializer = inject(UrlSerializer);
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd || event instanceof NavigationError),
        // Listens to more than one navigation, because a link to the phone app opens the start page first and then the
        // linked page.
        takeWhile(() => !this.isOver),
      )
      .subscribe((event) => {
        const address = event instanceof NavigationEnd ? event.urlAfterRedirects : event.url;
        if (event instanceof NavigationError || pageOf(serializer, address) !== START_PAGE) this.startOtherParts();
      });
    setTimeout(() => this.startOtherParts(), TIMEOUT);
  }

  /** Resolves when the part may be rendered. */
  turnOf(part: Part): Promise<void> {
    return this.turns.get(part)!;
  }

  onOddsRendered(): void {
    if (this.drawn()) return;
    this.drawn.set(true);
    // Waits for a frame, so that the browser paints the odds before anything else is rendered.
    void nextFrame().then(() => this.startOtherParts());
  }

  /** Ends the wait for the first odds. The start page calls this if it has no odds to show. */
  startOtherParts(): void {
    if (this.isOver) return;
    this.isOver = true;
    void this.goOn();
  }

  private async goOn(): Promise<void> {
    for (const part of PARTS) {
      if (this.app.destroyed) return;
      this.waiting.get(part)?.();
      await nextFrame();
    }
    if (!this.app.destroyed) this.settle();
  }
}

/** Resolves when the next frame has been painted, or after `FRAME_TIMEOUT` at the latest. */
function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, FRAME_TIMEOUT);
  });
}
