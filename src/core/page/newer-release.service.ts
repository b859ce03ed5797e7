import { Location } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { NavigationStart, Router, UrlSerializer } from '@angular/router';
import { filter } from 'rxjs';
import { pageOf } from '../dialogs/dialog-address';
import { isCommandUnderWay } from '../requests/command';

/**
 * The script whose name identifies the release. The phone's package has no such script and needs none: a newer release
 * doesn't remove any of its files.
 */
const MAIN_SCRIPT = 'script[type="module"][src^="main"]';
/** Key in the tab's storage: the release for which the app was last reloaded. */
const LOADED_FOR = 'loadedForRelease';
/** Milliseconds to wait for the name of the newest release. Until then the player doesn't know why nothing opens. */
const ANSWER_LIMIT = 4000;
/**
 * Forms that a reload would lose: the player has typed in them, or has submitted them and they are still there, as a
 * payment may be in progress in a form's place.
 */
const BEGUN = '.ng-dirty, .ng-submitted';

/**
 * Reloads the app when code couldn't be loaded because of a newer release: that release has removed the old files from
 * the server, but an app that was already open still needs them.
 */
@Service()
export class NewerReleaseService {
  private readonly document = inject(DOCUMENT);
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  /** Address of the last page that the player tried to open and that didn't load, until the reason is known. */
  private wanted?: string;

  /**
   * Call it when code couldn't be loaded. If a newer release is the cause and the player wouldn't lose anything that he
   * has begun, the app reloads at `address`, or without one at the present page. Returns false if the caller still has
   * to report the failure to the player. With `inPlace`, the new address replaces the present one in the history.
   */
  async reloadIfOutdated(address?: string, inPlace = false): Promise<boolean> {
    const page = this.router.lastSuccessfulNavigation();
    if (address) this.wanted = address;
    const [running, newest] = [mainScriptOf(this.document), await this.newestMainScript()];
    // Reloading at the present address would lose the page that the player has tapped meanwhile.
    if (!address && (this.wanted || this.router.currentNavigation())) return false;
    this.wanted = undefined;
    // If another page has opened meanwhile, the player wants that one now. This doesn't apply at the app's start:
    // there, the new page only replaces the wanted one, which couldn't be loaded.
    const isOutdated = !!address && page !== this.router.lastSuccessfulNavigation();
    const isNewer = running && newest && newest !== running;
    if (!isNewer || (page && isOutdated) || this.isPlayerBusy(address) || !isFirstTryFor(newest)) return isOutdated;
    if (address && !this.location.isCurrentPathEqualTo(address)) {
      // The address goes straight into the history: the app's own navigation would first remove the history entry of an
      // open betslip, and the reload doesn't wait for that.
      const url = this.location.prepareExternalUrl(address);
      if (inPlace) history.replaceState(null, '', url);
      else history.pushState(null, '', url);
    }
    this.document.location.reload();
    if (!address) this.followLastTap();
    return true;
  }

  /** The old page accepts taps until the reload is done, so the app must reload at the page that was tapped last. */
  private followLastTap(): void {
    this.router.events.pipe(filter((event) => event instanceof NavigationStart)).subscribe(({ url }) => {
      if (!this.location.isCurrentPathEqualTo(url)) history.pushState(null, '', this.location.prepareExternalUrl(url));
      this.document.location.reload();
    });
  }

  private async newestMainScript(): Promise<string | undefined> {
    if (!mainScriptOf(this.document)) return undefined;
    const signal = AbortSignal.timeout(ANSWER_LIMIT);
    const page = await fetch(this.document.baseURI, { cache: 'no-store', signal })
      .then((answer) => (answer.ok ? answer.text() : ''))
      .catch(() => '');
    return mainScriptOf(new DOMParser().parseFromString(page, 'text/html'));
  }

  private isPlayerBusy(address = this.router.url): boolean {
    // Begun forms count only if the player stays on their page: by leaving the page, he gives them up anyway.
    const isStaying = pageOf(this.serializer, address) === pageOf(this.serializer, this.router.url);
    const found = this.document.querySelector(isStaying ? `${BEGUN}, .modal-open` : '.modal-open');
    return isCommandUnderWay() || !!found;
  }
}

const mainScriptOf = (page: Document): string | undefined =>
  page.querySelector(MAIN_SCRIPT)?.getAttribute('src') ?? undefined;

/** The app reloads only once for each release: if a cache kept returning the old page, it would reload forever. */
function isFirstTryFor(release: string): boolean {
  try {
    if (sessionStorage.getItem(LOADED_FOR) === release) return false;
    sessionStorage.setItem(LOADED_FOR, release);
    return true;
  } catch {
    return false;
  }
}
