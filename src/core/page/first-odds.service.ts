import { DestroyRef, Injector, Service, inject, onIdle, runInInjectionContext, signal } from '@angular/core';
import { NavigationEnd, NavigationError, Router, UrlSerializer } from '@angular/router';
import { filter, takeWhile } from 'rxjs';
import { pageOf } from '../dialogs/dialog-address';

const START_PAGE = '/pl';
/** In ms: the rest of the page waits no longer than this for the first odds. */
const TIMEOUT = 3000;
/** In ms: the longest wait for the browser to render a frame, as it renders none while the page is hidden. */
const FRAME_TIMEOUT = 100;

/**
 * The parts that wait for the start page's first odds, in the order in which they are rendered. Each is painted before
 * the next one begins.
 */
const PARTS = ['services', 'other cards', 'header', 'frame', 'slides', 'live'] as const;
type Part = (typeof PARTS)[number];

/**
 * The order in which the app renders itself: first the start page's odds, then one part after another. On other pages,
 * the parts wait only until the page itself has opened.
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
  isOver = false;
  private readonly injector = inject(Injector);
  private readonly app = inject(DestroyRef);
  /**
   * Resolves when all parts of the page are rendered and the device is idle: for work that the player doesn't need yet.
   */
  readonly idle = new Promise<void>((resolve) => (this.settle = resolve)).then(() =>
    runInInjectionContext(this.injector, () => onIdle()),
  );

  constructor() {
    const serializer = inject(UrlSerializer);
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd || event instanceof NavigationError),
        // When a link starts the phone app, the start page opens first and the linked page after it: so later
        // navigations, too, can end the wait for the first odds.
        takeWhile(() => !this.isOver),
      )
      .subscribe((event) => {
        const address = event instanceof NavigationEnd ? event.urlAfterRedirects : event.url;
        if (event instanceof NavigationError || pageOf(serializer, address) !== START_PAGE) this.startOtherParts();
      });
    setTimeout(() => this.startOtherParts(), TIMEOUT);
  }

  /**
   * Resolves when it is the part's turn to be rendered. `isOver` says whether the wait for the first odds has ended.
   */
  turnOf(part: Part): Promise<void> {
    return this.turns.get(part)!;
  }

  /** Called when the first odds are on the page. */
  onOddsRendered(): void {
    if (this.drawn()) return;
    this.drawn.set(true);
    // The frame with these odds is painted before anything else is rendered.
    void nextFrame().then(() => this.startOtherParts());
  }

  /** Lets the other parts of the page load. Also called when the start page turns out to show no odds. */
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

/** Resolves after the next frame has been painted. */
function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, FRAME_TIMEOUT);
  });
}
