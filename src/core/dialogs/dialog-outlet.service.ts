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
  /** Read by the dialog and gone with it. */
  queryParams?: Params;
  /** Matrix parameters of the dialog's own segment. */
  params?: Record<string, string>;
}

interface Wish extends DialogOptions {
  /** None: no dialog. */
  route?: string;
}

/**
 * The only one that opens and closes dialogs. Of several wishes in one turn the last counts; it waits for a running
 * navigation, so a guard calls it and refuses without awaiting it.
 */
@Service()
export class DialogOutletService {
  private readonly router = inject(Router);
  private wish?: Wish;
  private work?: Promise<boolean>;
  private latest?: Wish;
  /** The page's own query, without what came with a dialog. */
  private pageQuery?: Params;
  /** The first address without its dialog, until it is opened. */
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
    return this.wish ? this.wish.route : dialogOf(this.router.parseUrl(this.router.url));
  }

  /** False for a dialog that came with an address. */
  hasOpened(route: string): boolean {
    return this.latest?.route === route;
  }

  open(route: string, options: DialogOptions = {}): Promise<boolean> {
    return this.ask({ route, ...options });
  }

  /** Without waiting for a page that is still on its way: that one is given up. */
  openAtOnce(route: string): Promise<boolean> {
    this.router.currentNavigation()?.abort();
    return this.open(route);
  }

  /** A dialog that closes names itself, so that it never takes away the one that follows it. */
  close(route?: string): Promise<boolean> {
    if (route && this.current !== route) return Promise.resolve(false);
    return this.ask({});
  }

  /** The start page without any dialog. */
  async goHome(): Promise<boolean> {
    await this.idle();
    return this.router.navigateByUrl('/');
  }

  /** Opens another page. A dialog stays over it as it is: answered meanwhile, it may still have to say so. */
  async changePage(address: string, options?: NavigationBehaviorOptions): Promise<boolean> {
    await this.work;
    await this.idle();
    const { router, latest } = this;
    if (!latest?.route || latest.route !== this.current) return router.navigateByUrl(address, options);
    const page = router.parseUrl(address);
    const target = over(page, latest);
    // The way back leads from the dialog to the page below it, so the history gets an entry for that, too.
    const below = router.serializeUrl(withoutDialog(target, page.queryParams));
    const done = await router.navigateByUrl(target, { ...options, state: { below } });
    if (done) this.pageQuery = page.queryParams;
    return done;
  }

  /** There is no page to stay on yet: whoever comes by a link must not find an empty one. */
  private land(refused: UrlTree, byGuard: boolean): void {
    const hasDialog = !!dialogOf(refused);
    // The frame says so where a page's code can't be had.
    if (!hasDialog && !byGuard) return;
    // The guard may have wished for another dialog.
    const next = this.wish === this.latest ? undefined : this.wish;
    if (hasDialog) {
      // Nobody knows yet whether the dialog was refused or the page below it: a refused page comes here once more.
      this.landing = withoutDialog(refused);
      void this.ask({}).then((isThere) => (isThere && next?.route ? this.ask(next) : isThere));
    } else {
      this.landing = this.router.parseUrl('/pl');
      void this.ask(next ?? {});
    }
  }

  private ask(wish: Wish): Promise<boolean> {
    this.wish = wish;
    this.work ??= this.carryOut();
    return this.work;
  }

  private async carryOut(): Promise<boolean> {
    await Promise.resolve();
    await this.idle();
    const wish = this.wish ?? {};
    const address = this.addressOf(wish);
    this.work = undefined;
    this.latest = wish;
    const navigation = this.router.navigateByUrl(address);
    // A guard of the new dialog may already have wished for another one.
    const done = await navigation.finally(() => {
      if (this.wish === wish) this.wish = undefined;
    });
    // The same address again: the dialog is there.
    return done ?? true;
  }

  private addressOf(wish: Wish): UrlTree {
    const now = this.landing ?? this.router.parseUrl(this.router.url);
    this.landing = undefined;
    if (!dialogOf(now)) this.pageQuery = now.queryParams;
    const page = withoutDialog(now, this.pageQuery);
    return over(page, wish);
  }

  private async idle(): Promise<void> {
    while (this.router.currentNavigation()) {
      await firstValueFrom(this.router.events.pipe(filter(endsNavigation)));
      // The router forgets its navigation only after it has told of its end.
      await new Promise((resolve) => setTimeout(resolve));
    }
  }
}

const over = (page: UrlTree, { route, params = {}, queryParams = {} }: Wish): UrlTree =>
  route ? withDialog(page, route, params, queryParams) : page;

const endsNavigation = (event: unknown): boolean =>
  event instanceof NavigationEnd ||
  event instanceof NavigationCancel ||
  event instanceof NavigationError ||
  event instanceof NavigationSkipped;
