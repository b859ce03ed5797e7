import { BrowserPlatformLocation } from '@angular/common';
import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { UrlSerializer } from '@angular/router';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { dialogOf, pageOf } from '../../core/dialogs/dialog-address';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Milliseconds that another site, such as a bank's, may need to load. */
const LONGEST_LOAD = 120_000;

/**
 * Time in ms before the page's `timeOrigin`. If a history entry was added within this time, the previous page added it
 * while the reload had already begun.
 */
const RELOAD_BEGINS = 100;

/**
 * Milliseconds after which a step through the history counts as done. If the step has navigated only an iframe, the
 * browser never reports its end.
 */
const LONGEST_STEP = 3_000;

interface EntryState {
  /** Address of the page under a dialog, if a single navigation opens both. */
  below?: string;
  /**
   * How many layers (dialog, menu or betslip) cover the page. For each layer there is one more history entry below this
   * one, showing the same page with one layer less.
   */
  height?: number;
  /** Position of this entry in the history. The app needs it to calculate how many steps two entries are apart. */
  place?: number;
  madeAt?: number;
}

interface Entry {
  url: URL;
  height: number;
  place: number;
  state: EntryState;
}

/**
 * Gives menus, dialogs and other layers over the page a history entry, so that the back button closes them. If a layer
 * closes in another way, the app steps back by itself to remove the entry.
 */
@Service()
export class WebPlatformLocation extends BrowserPlatformLocation {
  private readonly window = inject(DOCUMENT).defaultView!;
  private readonly serializer = inject(UrlSerializer);
  private readonly backbutton = inject(BackbuttonService);
  private readonly tapShield = inject(TapShieldService);
  private readonly ended = new AbortController();
  private here = this.entry();
  /**
   * Address to which the app itself is stepping back. Until the browser has finished that step, this counts as the
   * current address, and further changes wait.
   */
  private ahead?: URL;
  private waiting: (() => void)[] = [];
  /**
   * When the browser last seemed to leave the app's page. It may only have started a download or opened a mail link:
   * the app can't tell the difference.
   */
  private leftAt = -Infinity;
  /** Whether the next step through the history is made by the app itself, and not by the player. */
  private isOwnStep = false;

  constructor() {
    super();
    const { signal } = this.ended;
    inject(DestroyRef).onDestroy(() => this.ended.abort());
    // This listener must be called before the router's listener. If a step only opens or closes a layer, the router
    // must not notice it.
    this.window.addEventListener('popstate', (event) => this.onStep(event), { signal, capture: true });
    this.window.addEventListener('beforeunload', () => (this.leftAt = performance.now()), { signal });
    // Called when the player returns from another site, such as a bank's, and the browser has restored the app from its
    // cache.
    const resume = () => {
      this.leftAt = -Infinity;
      this.followLayers();
    };
    this.window.addEventListener('pageshow', resume, { signal });
    this.backbutton.changed.subscribe(() => this.followLayers());
    const state = (this.getState() ?? {}) as EntryState;
    if (state.height && wasMadeDuringReload(state))
      this.change(() =>
        super.replaceState({ ...state, height: state.height! - 1, place: this.here.place - 1 }, '', this.href),
      );
    // After a reload no menu, betslip or notice is open any more, so the history entries of such layers are removed.
    this.followLayers();
  }

  override pushState(state: EntryState | null, title: string, address: string): void {
    if (this.postpone(address, () => this.pushState(state, title, address))) return;
    if (state?.below) {
      this.pushState(null, title, state.below);
      return this.pushState({ ...state, below: undefined }, title, address);
    }
    const next = this.parse(address);
    const { url, height } = this.here;
    const leavesDialog = this.hasDialog(url);
    const closesDialog = leavesDialog && this.isSamePage(url, next);
    const add = (height: number) => this.add({ ...state, height }, title, address);
    const replace = (height: number) => this.rewrite({ ...state, height }, title, address);

    if (this.hasDialog(next)) (leavesDialog ? replace : add)(leavesDialog ? height : height + 1);
    else if (!height) (leavesDialog ? replace : add)(0);
    // The browser may be loading another site, and a step back would stop that. So the closed layer's history entry is
    // removed later.
    else if (this.isLeaving) replace(closesDialog ? height : 0);
    // When a dialog closes, its history entry is removed. If the entry below belongs to another page, a new entry is
    // added for the current page.
    else if (closesDialog)
      this.stepBack(1, next, () => (this.isSamePage(this.here.url, next) ? replace : add)(height - 1));
    else this.stepBack(height, next, () => add(0));
  }

  override replaceState(state: EntryState | null, title: string, address: string): void {
    if (this.postpone(address, () => this.replaceState(state, title, address))) return;
    this.rewrite({ ...state, height: this.here.height }, title, address);
  }

  override back(): void {
    if (this.ahead) this.waiting.push(() => this.back());
    else {
      this.isOwnStep = true;
      super.back();
    }
  }

  override get href(): string {
    return this.current.href;
  }
  override get pathname(): string {
    return this.current.pathname;
  }
  override get search(): string {
    return this.current.search;
  }
  override get hash(): string {
    return this.current.hash;
  }

  /** Whether the browser may be loading another site. A step back would stop that. */
  private get isLeaving(): boolean {
    return performance.now() - this.leftAt < LONGEST_LOAD;
  }

  private get current(): URL {
    return this.ahead ?? new URL(this.window.location.href);
  }

  private entry(): Entry {
    const state = (this.getState() ?? {}) as EntryState;
    return { url: new URL(this.window.location.href), height: state.height ?? 0, place: state.place ?? 0, state };
  }

  private add(state: EntryState, title: string, address: string): void {
    const place = this.here.place + 1;
    this.change(() => super.pushState({ ...state, place, madeAt: Date.now() }, title, address));
  }

  private rewrite(state: EntryState, title: string, address: string): void {
    this.change(() => super.replaceState({ ...state, place: this.here.place }, title, address));
  }

  private change(write: () => void): void {
    write();
    this.here = this.entry();
    this.followLayers();
  }

  /**
   * Adds a history entry when a menu, betslip or notice opens, and removes it when that layer closes. A dialog already
   * has an entry, because it changes the address.
   */
  private followLayers(): void {
    // One tap may close a menu and also open a page. The timeout lets both happen before the history is updated.
    setTimeout(() => {
      if (this.ended.signal.aborted) return;
      const { url, height } = this.here;
      const missing = this.backbutton.count - height;
      if (this.ahead) this.waiting.push(() => this.followLayers());
      else if (!missing || this.hasDialog(url)) return;
      else if (missing > 0) this.add({ height: height + 1 }, '', url.href);
      else if (!this.isLeaving) this.stepBack(-missing, url, () => this.stayAt(url));
    });
  }

  private onStep(event: PopStateEvent): void {
    const before = this.here;
    const now = (this.here = this.entry());
    if (this.ahead) {
      event.stopImmediatePropagation();
      return this.arrive();
    }
    const isMistaken = this.tapShield.isBackButtonPaused && !this.isOwnStep;
    this.isOwnStep = false;
    if (isMistaken) {
      event.stopImmediatePropagation();
      return this.undoStep(before, now);
    }
    const isBack = now.height < before.height;
    if (!this.isSamePage(before.url, now.url) || now.height === before.height) return;
    if (isBack && this.hasDialog(before.url) && this.backbutton.count >= before.height) {
      // The player wants to close a layer over the dialog, but the browser has gone back from the dialog itself. So
      // this step is undone, and only the layer closes.
      event.stopImmediatePropagation();
      this.undoStep(before, now);
      return this.backbutton.getLastListener()?.();
    }
    if ([before, now].some(({ url }) => this.hasDialog(url))) return;
    event.stopImmediatePropagation();
    const act = isBack ? this.backbutton.getLastListener() : this.backbutton.reopenLast;
    // The player has gone back although no layer is open, so this history entry is left over from a closed menu. He
    // wants to leave the page, so all such entries are skipped.
    if (isBack && !act) return super.historyGo(-1 - now.height);
    act?.();
    this.stayAt(before.url);
  }

  /**
   * Undoes the browser's step through the history. After a step back, the app steps forward again instead of adding a
   * new entry. Chrome's back button skips entries that were added without a tap, so it would skip the whole app.
   */
  private undoStep(from: Entry, to: Entry): void {
    const steps = from.place - to.place;
    if (steps > 0) this.stepBack(-steps, from.url, () => this.stayAt(from.url));
    else this.add(from.state, '', from.url.href);
  }

  /**
   * Sets the address of the current history entry to `url`. The entry may still contain an earlier query of the page.
   */
  private stayAt(url: URL): void {
    this.change(() => super.replaceState(this.getState(), '', url.href));
  }

  /**
   * Goes back `steps` entries in the browser's history, or forward if `steps` is negative, and then calls `finish`. The
   * router gets no event for these steps.
   */
  private stepBack(steps: number, to: URL, finish: () => void): void {
    this.ahead = to;
    this.waiting.unshift(finish);
    super.historyGo(-steps);
    setTimeout(() => this.waiting.includes(finish) && this.arrive(), LONGEST_STEP);
  }

  private arrive(): void {
    this.ahead = undefined;
    for (const change of this.waiting.splice(0)) change();
  }

  private postpone(address: string, change: () => void): boolean {
    if (!this.ahead) return false;
    this.ahead = this.parse(address);
    this.waiting.push(change);
    return true;
  }

  private parse(address: string): URL {
    return new URL(address, this.window.document.baseURI);
  }
  private hasDialog({ pathname }: URL): boolean {
    return !!dialogOf(this.serializer.parse(pathname));
  }
  private isSamePage(one: URL, other: URL): boolean {
    return pageOf(this.serializer, one.pathname) === pageOf(this.serializer, other.pathname);
  }
}

/**
 * Whether the history entry was added while a reload was already in progress. The browser then reloads the previous
 * entry, but gives it the state of the new one.
 */
function wasMadeDuringReload({ madeAt = 0 }: EntryState): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload' && madeAt > performance.timeOrigin - RELOAD_BEGINS;
}
