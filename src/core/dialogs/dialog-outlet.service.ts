import { Service, inject } from '@angular/core';
import {
  type NavigationBehaviorOptions,
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  type Params,
  Router,
  type UrlTree,
} from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { dialogOf, withDialog, withoutDialog } from './dialog-address';

export interface DialogOptions {
  /** Query parameters that the dialog adds to the address. Closing the dialog removes them. */
  queryParams?: Params;
  /** Matrix parameters in the dialog's own part of the address. */
  params?: Record<string, string>;
}

interface DialogRequest extends DialogOptions {
  /** Route name of the dialog to open. If undefined, the open dialog is closed. */
  route?: string;
}

/**
 * Opens and closes all dialogs. A request waits until the current navigation has ended, unless a newer request replaces
 * it. A guard that opens a dialog must return false without awaiting `open()`, which would be a deadlock.
 */
@Service()
export class DialogOutletService {
  private readonly router = inject(Router);
  private request?: DialogRequest;
  private work?: Promise<boolean>;
  private latest?: DialogRequest;
  /** The page's own query parameters, without those that a dialog has added. */
  private pageQuery?: Params;
  private pageAfterRefusal?: UrlTree;

  constructor() {
    this.router.events.subscribe((event) => {
      const isForbidden = event instanceof NavigationCancel && event.code === NavigationCancellationCode.GuardRejected;
      if ((isForbidden || event instanceof NavigationError) && !this.router.lastSuccessfulNavigation())
        this.land(this.router.parseUrl(event.url), isForbidden);
    });
  }

  /** Route name of the dialog that is open or about to open. */
  get current(): string | undefined {
    return this.request ? this.request.route : dialogOf(this.router.parseUrl(this.router.url));
  }

  /** Whether the app itself opened this dialog. False if a link to the app opened it. */
  hasOpened(route: string): boolean {
    return this.latest?.route === route;
  }

  open(route: string, options: DialogOptions = {}): Promise<boolean> {
    return this.ask({ route, ...options });
  }

  /** Cancels the current navigation, if there is one, and opens the dialog at once. */
  openAtOnce(route: string): Promise<boolean> {
    this.router.currentNavigation()?.abort();
    return this.open(route);
  }

  /** Closes whichever dialog is open. To avoid closing the wrong dialog, pass the route of the dialog that you mean. */
  close(route?: string): Promise<boolean> {
    if (route && this.current !== route) return Promise.resolve(false);
    return this.ask({});
  }

  /** Opens the start page and closes any dialog. */
  async goHome(): Promise<boolean> {
    await this.idle();
    return this.router.navigateByUrl('/');
  }

  /** Opens another page under the open dialog. The dialog stays open, as it may still have a result to show. */
  async changePage(address: string, options?: NavigationBehaviorOptions): Promise<boolean> {
    await this.work;
    await this.idle();
    const { router, latest } = this;
    if (!latest?.route || latest.route !== this.current) return router.navigateByUrl(address, options);
    const page = router.parseUrl(address);
    const target = over(page, latest);
    // The page under the dialog gets its own history entry, so that the back button closes only the dialog.
    const below = router.serializeUrl(withoutDialog(target, page.queryParams));
    const done = await router.navigateByUrl(target, { ...options, state: { below } });
    if (done) this.pageQuery = page.queryParams;
    return done;
  }

  /**
   * Opens another page if the app's first address is refused. Otherwise the screen would stay empty, as there is no
   * earlier page to stay on.
   */
  private land(refused: UrlTree, isForbidden: boolean): void {
    const hasDialog = !!dialogOf(refused);
    // The page's code couldn't be loaded. The error message about this must stay on the screen, so no other page is
    // opened.
    if (!hasDialog && !isForbidden) return;
    // The dialog that the guard requested when it refused the address, such as the login dialog.
    const next = this.request === this.latest ? undefined : this.request;
    if (hasDialog) {
      // It isn't known whether the dialog or the page under it was refused, so the app tries the page alone. If the
      // page is refused, too, the app opens the start page.
      this.pageAfterRefusal = withoutDialog(refused);
      void this.ask({}).then((isThere) => (isThere && next?.route ? this.ask(next) : isThere));
    } else {
      this.pageAfterRefusal = this.router.parseUrl('/pl');
      void this.ask(next ?? {});
    }
  }

  private ask(request: DialogRequest): Promise<boolean> {
    this.request = request;
    this.work ??= this.carryOut();
    return this.work;
  }

  private async carryOut(): Promise<boolean> {
    await Promise.resolve();
    await this.idle();
    const request = this.request ?? {};
    const address = this.addressOf(request);
    this.work = undefined;
    this.latest = request;
    // While the dialog opens, a guard may request another dialog. That newer request must not be cleared.
    return this.router.navigateByUrl(address).finally(() => {
      if (this.request === request) this.request = undefined;
    });
  }

  private addressOf(request: DialogRequest): UrlTree {
    const now = this.pageAfterRefusal ?? this.router.parseUrl(this.router.url);
    this.pageAfterRefusal = undefined;
    if (!dialogOf(now)) this.pageQuery = now.queryParams;
    const page = withoutDialog(now, this.pageQuery);
    return over(page, request);
  }

  private async idle(): Promise<void> {
    while (this.router.currentNavigation()) {
      await firstValueFrom(this.router.events.pipe(filter(endsNavigation)));
      // Gives the router time to clear `currentNavigation()`, which it does a moment after it reports the end of the
      // navigation.
      await new Promise((resolve) => setTimeout(resolve));
    }
  }
}

const over = (page: UrlTree, { route, params = {}, queryParams = {} }: DialogRequest): UrlTree =>
  route ? withDialog(page, route, params, queryParams) : page;

const endsNavigation = (event: unknown): boolean =>
  event instanceof NavigationEnd ||
  event instanceof NavigationCancel ||
  event instanceof NavigationError ||
  event instanceof NavigationSkipped;
