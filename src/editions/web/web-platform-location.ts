import { BrowserPlatformLocation } from '@angular/common';
import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { UrlSerializer } from '@angular/router';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { dialogOf, pageOf } from '../../core/dialogs/dialog-address';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Milliseconds that another page, such as a bank's, may need to open. */
const LONGEST_LOAD = 120_000;

/** A reload begins up to so many milliseconds before the moment that the new page knows as its start. */
const RELOAD_BEGINS = 100;

/**
 * Milliseconds after which a step through the history counts as taken. The browser doesn't tell the app of a step that
 * a framed page has taken for itself.
 */
const LONGEST_STEP = 3_000;

interface EntryState {
  /** The page that opens together with the dialog over it, and needs a history entry of its own. */
  below?: string;
  /**
   * How many history entries below this one show the same page, each with one layer less over it: dialog, menu or
   * betslip.
   */
  height?: number;
  /** This history entry's number: tells how far two entries lie apart. */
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
 * The browser's own history. Whatever lies over the page, such as a dialog or a menu, has a history entry of its own,
 * so that a step back closes it. If it is closed in another way, that entry is taken back, also before another page
 * opens.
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
   * The address to which the app's own steps back lead. The browser takes a moment for them: until then this counts as
   * the present address, and further changes wait.
   */
  private ahead?: URL;
  private waiting: (() => void)[] = [];
  /** When the browser last set out for another page. Nothing tells whether that was only a download or a mail link. */
  private leftAt = -Infinity;
  /** Whether the app itself, and not the player, takes the next step through the history. */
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
    // After a reload no menu, betslip or notice lies over the page any more: its history entry goes.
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
    // A step back would stop the browser on its way to another page: the history entry of what was open is taken back
    // later.
    else if (this.isLeaving) replace(closesDialog ? height : 0);
    // When a dialog closes, its history entry is taken back. If the entry below isn't the page's own, the page gets a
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

  /** Whether the browser may be on its way to another page: a step back would stop it. */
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
   * Gives an open menu, betslip or notice its entry in the history. A dialog has an entry by its address; that entry
   * also serves whatever lies over the dialog.
   */
  private followLayers(): void {
    // One tap may close a menu and open the page behind its link: the history is compared when both are done.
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
    const isMistaken = this.tapShield.isBackResting && !this.isOwnStep;
    this.isOwnStep = false;
    if (isMistaken) {
      event.stopImmediatePropagation();
      return this.undoStep(before, now);
    }
    const isBack = now.height < before.height;
    if (!this.isSamePage(before.url, now.url) || now.height === before.height) return;
    if (isBack && this.hasDialog(before.url) && this.backbutton.count >= before.height) {
      // The back press is meant for something that lies over the dialog and has no history entry of its own. So the
      // dialog's entry, which the press has left, is put back.
      event.stopImmediatePropagation();
      this.undoStep(before, now);
      return this.backbutton.getLastListener()?.();
    }
    if ([before, now].some(({ url }) => this.hasDialog(url))) return;
    event.stopImmediatePropagation();
    const act = isBack ? this.backbutton.getLastListener() : this.backbutton.reopenLast;
    // Nothing is open: this history entry was left over by a menu that closed at a mail link or a download. The back
    // press was meant for the page.
    if (isBack && !act) return super.historyGo(-1 - now.height);
    act?.();
    this.stayAt(before.url);
  }

  /**
   * Returns to the history entry `from` after the browser's step to `to`, as such a step can't be refused. After a step
   * back, `from` still lies ahead and is used again: a new entry, made before the player's next tap, would let Chrome's
   * back button pass over all entries of the app.
   */
  private undoStep(from: Entry, to: Entry): void {
    const steps = from.place - to.place;
    if (steps > 0) this.stepBack(-steps, from.url, () => this.stayAt(from.url));
    else this.add(from.state, '', from.url.href);
  }

  /**
   * Gives the present history entry the address `url`: the page may have noted something in its query since the entry
   * was made.
   */
  private stayAt(url: URL): void {
    this.change(() => super.replaceState(this.getState(), '', url.href));
  }

  /**
   * Goes so many entries back in the browser's history, or forward if `steps` is negative, and then calls `finish`. The
   * router doesn't hear of these steps.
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
 * Whether a history entry was made after the reload key was pressed: the browser then reloads the entry below, but
 * gives it the state of the new one.
 */
function wasMadeDuringReload({ madeAt = 0 }: EntryState): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload' && madeAt > performance.timeOrigin - RELOAD_BEGINS;
}
