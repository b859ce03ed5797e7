import { BrowserPlatformLocation } from '@angular/common';
import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { UrlSerializer } from '@angular/router';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { dialogOf, pageOf } from '../../core/dialogs/dialog-address';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Milliseconds that another site, such as a bank's, may need to load. */
const LONGEST_LOAD = 120_000;

/** The reloaded page's `timeOrigin` is up to this many milliseconds later than the press of the reload button. */
const TIME_ORIGIN_DELAY = 100;

/**
 * Milliseconds after which a step through the history counts as done. If the step has navigated only an iframe, the
 * browser never reports its end.
 */
const LONGEST_STEP = 3_000;

interface EntryState {
  /** Address of a page that has just opened behind a dialog. */
  below?: string;
  /**
   * How many layers, such as a menu or a dialog, have added a history entry of their own. The page without these layers
   * is `height` steps back in the history.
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
   * Set while `stepBack` goes back or forward in the browser's history: the address that the app will have afterwards.
   * Until the browser has finished, the app already treats this address as the current one, and further address changes
   * wait.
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
    // `capture` makes sure that this listener is called before the router's listener. If the back button only closes a
    // menu, the page stays the same, and the router must not get the event.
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
    if (state.height && isStateOfNextEntry(state))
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
    // Replaces the address without going back in the browser's history. A step back could stop the browser from loading
    // another site, such as the bank's page on which the player pays.
    else if (this.isLeaving) replace(closesDialog ? height : 0);
    else if (closesDialog)
      // Goes back one step in the browser's history, so that the back button can't reopen the closed dialog.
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
      // The back button must close only the topmost layer, such as a message over a dialog. The router must not get
      // this event, because it would close the dialog.
      event.stopImmediatePropagation();
      this.undoStep(before, now);
      return this.backbutton.getLastListener()?.();
    }
    if ([before, now].some(({ url }) => this.hasDialog(url))) return;
    event.stopImmediatePropagation();
    const act = isBack ? this.backbutton.getLastListener() : this.backbutton.reopenLast;
    // A closed menu can still have an entry in the browser's history. Without this line, the player would have to press
    // the back button several times to leave the page.
    if (isBack && !act) return super.historyGo(-1 - now.height);
    act?.();
    this.stayAt(before.url);
  }

  /**
   * Undoes the player's step through the history. A step back is undone by a step forward. If the app added a history
   * entry instead, Chrome's back button would leave the app at the next press.
   */
  private undoStep(from: Entry, to: Entry): void {
    const steps = from.place - to.place;
    if (steps > 0) this.stepBack(-steps, from.url, () => this.stayAt(from.url));
    else this.add(from.state, '', from.url.href);
  }

  /**
   * Keeps the page's address at `url` after a step back or forward in the browser's history, for example when a menu
   * closes.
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
 * If a menu opens while the page is reloading, the browser may give the reloaded page the menu's history state. This
 * function detects the wrong state.
 */
function isStateOfNextEntry({ madeAt = 0 }: EntryState): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload' && madeAt > performance.timeOrigin - TIME_ORIGIN_DELAY;
}
