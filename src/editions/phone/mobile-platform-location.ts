import { type LocationChangeListener, PlatformLocation } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { UrlSerializer, type UrlTree } from '@angular/router';
import { Subject, type Subscription } from 'rxjs';
import { native } from '../../native/bridge';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { dialogOf, withoutDialog } from '../../core/dialogs/dialog-address';

const ROOT = 'file:///';
const START_PAGE = '/pl';

/**
 * The phone app's navigation history. It is kept in memory because the app's page is a local file. Closing a dialog
 * removes its entry, so that going back never opens the dialog again.
 */
@Service()
export class MobilePlatformLocation extends PlatformLocation {
  private readonly document = inject(DOCUMENT);
  private readonly serializer = inject(UrlSerializer);
  private readonly popstate = new Subject<Parameters<LocationChangeListener>[0]>();
  private readonly history: URL[] = [];
  private currentUrl = new URL(ROOT);
  private isGoingBack = false;
  private readonly backbutton = inject(BackbuttonService);
  /**
   * Subscription to the back button while a dialog is open. A press steps back in the history, which closes the dialog.
   */
  private dialog?: Subscription;

  constructor() {
    super();
    this.backbutton.subscribe(() => (this.history.length ? this.back() : native.exitApp()));
    this.backbutton.changed.subscribe(() => this.tellShell());
  }

  /** `below` is the address of a new page that opens under an open dialog. */
  override pushState(state: { below?: string } | null, _title: string, address: string): void {
    const next = this.parse(address);
    const page = state?.below ? this.parse(state.below) : next;
    const left = this.tree(this.currentUrl);
    if (dialogOf(left)) {
      // Closing a dialog removes the history entry that its opening added.
      if (page.pathname === this.path(withoutDialog(left)) && isSamePage(this.history.at(-1), page)) this.history.pop();
    } else if (!isStartPage(this.currentUrl, page)) this.history.push(this.currentUrl);
    if (page !== next) this.history.push(page);
    this.setCurrent(next);
  }

  /**
   * Replaces the address of the current history entry. If the new address and the previous entry lead to the same page,
   * this method removes the previous entry, so that the back button doesn't open that page again.
   */
  override replaceState(_state: unknown, _title: string, address: string): void {
    const next = this.parse(address);
    // If a guard refuses a step back, the router calls `replaceState` only to restore the address. The open page stays
    // the same.
    const isOtherPage = !this.isGoingBack && next.pathname !== this.currentUrl.pathname;
    if (isOtherPage && isSamePage(this.history.at(-1), next)) this.history.pop();
    this.isGoingBack = false;
    this.setCurrent(next);
  }
  override forward(): void {
    return;
  }

  override back(): void {
    const earlier = this.history.pop();
    if (!earlier) return;
    this.setCurrent(earlier);
    this.isGoingBack = true;
    this.popstate.next({ type: 'popstate', state: null });
  }

  override onPopState(listener: LocationChangeListener): VoidFunction {
    const subscription = this.popstate.subscribe(listener);
    return () => subscription.unsubscribe();
  }
  /** Never calls its listener, because the app's routes don't use the hash. */
  override onHashChange(): VoidFunction {
    return () => undefined;
  }

  override getBaseHrefFromDOM(): string {
    return this.document.querySelector('base')?.getAttribute('href') ?? '/';
  }
  override getState(): unknown {
    return null;
  }

  override get href(): string {
    return this.currentUrl.href;
  }
  override get protocol(): string {
    return this.currentUrl.protocol;
  }
  override get hostname(): string {
    return this.currentUrl.hostname;
  }
  override get port(): string {
    return this.currentUrl.port;
  }
  override get pathname(): string {
    return this.currentUrl.pathname;
  }
  override get search(): string {
    return this.currentUrl.search;
  }
  override get hash(): string {
    return this.currentUrl.hash;
  }

  private setCurrent(at: URL): void {
    this.currentUrl = at;
    const isDialog = !!dialogOf(this.tree(at));
    if (isDialog) this.dialog ??= this.backbutton.subscribe(() => this.back());
    else {
      this.dialog?.unsubscribe();
      this.dialog = undefined;
    }
    this.tellShell();
  }

  private tellShell(): void {
    const page = this.path(withoutDialog(this.tree(this.currentUrl)));
    const { search = '' } = (this.dialog ? this.history.at(-1) : this.currentUrl) ?? {};
    // Number of open menus and other elements that the back button closes. `count` also includes this class's own
    // listeners: one, or two while a dialog is open.
    const layers = this.backbutton.count - (this.dialog ? 2 : 1);
    native.showAddress(page + search, this.history.length + layers);
  }

  private parse(address: string): URL {
    const base = this.getBaseHrefFromDOM();
    const route = address.startsWith(base) ? address.slice(base.length) : address;
    return new URL(ROOT + route.replace(/^\/+/, ''));
  }
  private tree(url: URL): UrlTree {
    return this.serializer.parse(url.pathname + url.search);
  }
  private path(tree: UrlTree): string {
    return new URL(ROOT + this.serializer.serialize(tree).slice(1)).pathname;
  }
}

/**
 * Whether this navigation is only the redirect from the empty address to the start page. Such a redirect adds no
 * history entry.
 */
const isStartPage = (earlier: URL | undefined, next: URL): boolean =>
  earlier?.pathname === '/' && next.pathname === START_PAGE;
const isSamePage = (earlier: URL | undefined, next: URL): boolean =>
  earlier?.pathname === next.pathname || isStartPage(earlier, next);
