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
  /** Query parameters for the dialog. They are removed from the address when it closes. */
  queryParams?: Params;
  /** Matrix parameters of the dialog's own segment. */
  params?: Record<string, string>;
}

interface DialogRequest extends DialogOptions {
  /** The dialog to open. Without it, the open dialog is closed. */
  route?: string;
}

/**
 * Opens and closes all dialogs. A request for a dialog waits until the running navigation has ended; of several waiting
 * requests, only the last one counts. A guard is part of the running navigation: it must return false without awaiting
 * the dialog, or the two would wait for each other forever.
 */
@Service()
export class DialogOutletService {
  private readonly router = inject(Router);
  private request?: DialogRequest;
  private work?: Promise<boolean>;
  private latest?: DialogRequest;
  /** The page's own query parameters, without those that a dialog has added. */
  private pageQuery?: Params;
  /** The page to open instead of the app's first address if that was refused. */
  private landing?: UrlTree;

  constructor() {
    this.router.events.subscribe((event) => {
      const isRefused = event instanceof NavigationCancel && event.code === NavigationCancellationCode.GuardRejected;
      if ((isRefused || event instanceof NavigationError) && !this.router.lastSuccessfulNavigation())
        this.land(this.router.parseUrl(event.url), isRefused);
    });
  }

  /** Route name of the dialog that is open or about to open. */
  get current(): string | undefined {
    return this.request ? this.request.route : dialogOf(this.router.parseUrl(this.router.url));
  }

  /** False for a dialog that was part of an opened address, such as a link. */
  hasOpened(route: string): boolean {
    return this.latest?.route === route;
  }

  open(route: string, options: DialogOptions = {}): Promise<boolean> {
    return this.ask({ route, ...options });
  }

  /** Opens the dialog without waiting for a running navigation: that one is cancelled. */
  openAtOnce(route: string): Promise<boolean> {
    this.router.currentNavigation()?.abort();
    return this.open(route);
  }

  /** A dialog that closes passes its own name, so that it never closes the dialog that has replaced it. */
  close(route?: string): Promise<boolean> {
    if (route && this.current !== route) return Promise.resolve(false);
    return this.ask({});
  }

  /** Opens the start page without any dialog. */
  async goHome(): Promise<boolean> {
    await this.idle();
    return this.router.navigateByUrl('/');
  }

  /** Opens another page. An open dialog stays over it, as it may still have a result to show. */
  async changePage(address: string, options?: NavigationBehaviorOptions): Promise<boolean> {
    await this.work;
    await this.idle();
    const { router, latest } = this;
    if (!latest?.route || latest.route !== this.current) return router.navigateByUrl(address, options);
    const page = router.parseUrl(address);
    const target = over(page, latest);
    // The back button leads from the dialog to the page below it, so the history gets an entry for that page, too.
    const below = router.serializeUrl(withoutDialog(target, page.queryParams));
    const done = await router.navigateByUrl(target, { ...options, state: { below } });
    if (done) this.pageQuery = page.queryParams;
    return done;
  }

  /**
   * If the app's first address is refused, there is no earlier page to stay on, and a link must not lead to an empty
   * page.
   */
  private land(refused: UrlTree, byGuard: boolean): void {
    const hasDialog = !!dialogOf(refused);
    // No guard has refused this page, so its code couldn't be loaded: the frame around the pages says so.
    if (!hasDialog && !byGuard) return;
    // The guard that has refused the address may have asked for another dialog.
    const next = this.request === this.latest ? undefined : this.request;
    if (hasDialog) {
      // It isn't known whether the dialog was refused or the page below it, so the page is tried alone. If it is
      // refused as well, this function is called once more.
      this.landing = withoutDialog(refused);
      void this.ask({}).then((isThere) => (isThere && next?.route ? this.ask(next) : isThere));
    } else {
      this.landing = this.router.parseUrl('/pl');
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
    // A guard of the new dialog may have requested yet another dialog meanwhile. That request must not be cleared.
    return this.router.navigateByUrl(address).finally(() => {
      if (this.request === request) this.request = undefined;
    });
  }

  private addressOf(request: DialogRequest): UrlTree {
    const now = this.landing ?? this.router.parseUrl(this.router.url);
    this.landing = undefined;
    if (!dialogOf(now)) this.pageQuery = now.queryParams;
    const page = withoutDialog(now, this.pageQuery);
    return over(page, request);
  }

  private async idle(): Promise<void> {
    while (this.router.currentNavigation()) {
      await firstValueFrom(this.router.events.pipe(filter(endsNavigation)));
      // The router reports the end of a navigation a moment before it clears `currentNavigation()`.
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
