import { BrowserPlatformLocation } from '@angular/common';
import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { UrlSerializer } from '@angular/router';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { dialogOf, pageOf } from '../../core/dialogs/dialog-address';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Milliseconds that another page, such as a bank's, may need to open. */
const LONGEST_LOAD = 120_000;

/** A reload begins up to this many milliseconds before the `timeOrigin` of the new page. */
const RELOAD_BEGINS = 100;

/**
 * Milliseconds after which a step through the history counts as done. The browser sends the app no event when the step
 * has only moved a framed page.
 */
const LONGEST_STEP = 3_000;

interface EntryState {
  /** The page that opens together with the dialog over it, and needs a history entry of its own. */
  below?: string;
  /**
   * How many layers (dialog, menu or betslip) cover the page at this entry. As many history entries below this one show
   * the same page, each with one layer less.
   */
  height?: number;
  /** This entry's position in the history, from which the distance between two entries is calculated. */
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
 * The browser's own history. Whatever covers the page, such as a dialog or a menu, has a history entry of its own, so
 * that the back button closes it. If it is closed in another way, the app removes that entry by a step back of its own,
 * also before it opens another page.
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
   * The address to which the app itself is stepping back. The browser takes a moment for that: meanwhile this counts as
   * the current address, and further changes wait.
   */
  private ahead?: URL;
  private waiting: (() => void)[] = [];
  /**
   * When the browser last started to load another page. The app can't tell whether that was only a download or a mail
   * link.
   */
  private leftAt = -Infinity;
  /** Whether the next step through the history is made by the app itself, and not by the player. */
  private isOwnStep = false;

  constructor() {
    super();
    const { signal } = this.ended;
    inject(DestroyRef).onDestroy(() => this.ended.abort());
    // Listens before the router does: most steps through the history are none of the router's business.
    this.window.addEventListener('popstate', (event) => this.onStep(event), { signal, capture: true });
    this.window.addEventListener('beforeunload', () => (this.leftAt = performance.now()), { signal });
    // The player has come back from another page, such as a bank's, and the browser has kept the app as it was.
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
    // After a reload no menu, betslip or notice is open any more, so its history entry is removed.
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
    // A step back would stop the browser from loading another page, so the history entry of what was open is removed
    // later.
    else if (this.isLeaving) replace(closesDialog ? height : 0);
    // When a dialog closes, its history entry is removed. If the entry below belongs to another page, this page gets a
    // new one.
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

  /** Whether the browser may be loading another page: a step back would stop it. */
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
   * Adds a history entry when a menu, betslip or notice opens, and removes it when that closes. A dialog has an entry
   * through its address, which also serves whatever covers the dialog.
   */
  private followLayers(): void {
    // One tap may close a menu and open the page that it links to, so the history is compared after both.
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
      // The back press is meant for something that covers the dialog and has no history entry of its own. The press has
      // left the dialog's entry instead, so the app returns to it.
      event.stopImmediatePropagation();
      this.undoStep(before, now);
      return this.backbutton.getLastListener()?.();
    }
    if ([before, now].some(({ url }) => this.hasDialog(url))) return;
    event.stopImmediatePropagation();
    const act = isBack ? this.backbutton.getLastListener() : this.backbutton.reopenLast;
    // Nothing is open: this history entry was left behind by a menu that closed when a mail link or a download was
    // tapped. The back press was meant for the page.
    if (isBack && !act) return super.historyGo(-1 - now.height);
    act?.();
    this.stayAt(before.url);
  }

  /**
   * Returns to the history entry `from` after the browser has stepped to `to`, as such a step can't be refused. After a
   * step back, `from` still exists ahead and is reused: if a new entry were added before the player's next tap,
   * Chrome's back button would skip all entries of the app.
   */
  private undoStep(from: Entry, to: Entry): void {
    const steps = from.place - to.place;
    if (steps > 0) this.stepBack(-steps, from.url, () => this.stayAt(from.url));
    else this.add(from.state, '', from.url.href);
  }

  /**
   * Sets the current history entry's address to `url`: the page may have changed its query since the entry was added.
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
 * Whether a history entry was added while the page was already being reloaded: the browser then reloads the entry
 * below, but with the state of the new one.
 */
function wasMadeDuringReload({ madeAt = 0 }: EntryState): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload' && madeAt > performance.timeOrigin - RELOAD_BEGINS;
}
