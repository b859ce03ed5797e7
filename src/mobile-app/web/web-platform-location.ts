import { BrowserPlatformLocation, type LocationChangeListener } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { UrlSerializer, type UrlTree } from '@angular/router';
import { dialogOf, withoutDialog } from '../../core/dialogs/dialog-address';

interface EntryState {
  /** The entry below is the page that the dialog was opened over. */
  isOverPage?: boolean;
}

/**
 * The browser's own history, in which a closed dialog leaves no trace: its entry is taken back, or given to the page
 * that opened out of it.
 */
@Service()
export class WebPlatformLocation extends BrowserPlatformLocation {
  private readonly window = inject(DOCUMENT).defaultView!;
  private readonly serializer = inject(UrlSerializer);
  /** Steps back take the browser a moment: until then this is the address, and further changes wait. */
  private ahead?: URL;
  private waiting: (() => void)[] = [];

  override pushState(state: EntryState | null, title: string, address: string): void {
    if (this.postpone(address, () => this.pushState(state, title, address))) return;
    const next = this.parse(address);
    const [left, opened] = [this.tree(this.current), this.tree(next)];
    const opensDialog = !!dialogOf(opened);
    const { isOverPage } = (this.getState() ?? {}) as EntryState;
    if (!dialogOf(left)) super.pushState({ ...state, isOverPage: opensDialog }, title, address);
    else if (isOverPage && !opensDialog && this.pageOf(left) === this.pageOf(opened))
      this.stepBack(next, () => super.replaceState(state, title, address));
    else super.replaceState({ ...state, isOverPage: isOverPage && opensDialog }, title, address);
  }

  override replaceState(state: EntryState | null, title: string, address: string): void {
    if (this.postpone(address, () => this.replaceState(state, title, address))) return;
    const { isOverPage } = (this.getState() ?? {}) as EntryState;
    super.replaceState({ ...state, isOverPage }, title, address);
  }

  override back(): void {
    if (this.ahead) this.waiting.push(() => this.back());
    else super.back();
  }

  /** The router must not hear of the step that takes a closed dialog back: it would give up what it is opening. */
  override onPopState(listener: LocationChangeListener): VoidFunction {
    return super.onPopState((event) => {
      if (!this.ahead) listener(event);
    });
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

  private get current(): URL {
    return this.ahead ?? new URL(this.window.location.href);
  }

  /** Nobody else hears of this step: the router has left the dialog already. */
  private stepBack(to: URL, finish: () => void): void {
    this.ahead = to;
    const arrived = (event: Event) => {
      event.stopImmediatePropagation();
      this.ahead = undefined;
      finish();
      for (const change of this.waiting.splice(0)) change();
    };
    this.window.addEventListener('popstate', arrived, { capture: true, once: true });
    super.back();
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
  private tree({ pathname, search }: URL): UrlTree {
    return this.serializer.parse(pathname.replace(/%28/g, '(').replace(/%29/g, ')') + search);
  }
  private pageOf(tree: UrlTree): string {
    return this.serializer.serialize(withoutDialog(tree, {}));
  }
}
