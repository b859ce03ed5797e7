import { Location } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { NavigationStart, Router, UrlSerializer } from '@angular/router';
import { filter } from 'rxjs';
import { pageOf } from '../dialogs/dialog-address';
import { isCommandUnderWay } from '../requests/command';

/**
 * The main script's file name identifies the release. The phone app has no such script and needs no check, because its
 * files are on the phone.
 */
const MAIN_SCRIPT = 'script[type="module"][src^="main"]';
/** Key in `sessionStorage`. The stored value is the release that caused the last reload. */
const LOADED_FOR = 'loadedForRelease';
/**
 * In ms: the longest wait for the name of the newest release. It is short, because during this wait the player's tap
 * seems to do nothing.
 */
const RESPONSE_TIMEOUT = 4000;
/**
 * Selects forms that a reload would lose: edited ones and submitted ones. While a payment is in progress, its form is
 * hidden but still on the page.
 */
const BEGUN = '.ng-dirty, .ng-submitted';

/** Reloads the app if a newer release has removed files from the server that the running version still needs. */
@Service()
export class NewerReleaseService {
  private readonly document = inject(DOCUMENT);
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  private addressToOpen?: string;

  /**
   * Call this when code couldn't be loaded. If a newer release is the cause, the app reloads, unless the player would
   * lose something. Returns false if the caller must report the failure.
   */
  async reloadIfOutdated(address?: string, inPlace = false): Promise<boolean> {
    const pageBefore = this.router.lastSuccessfulNavigation();
    if (address) this.addressToOpen = address;
    const [running, newest] = [mainScriptOf(this.document), await this.newestMainScript()];
    // The player is opening another page. Reloading the current page would cancel that navigation.
    if (!address && (this.addressToOpen || this.router.currentNavigation())) return false;
    this.addressToOpen = undefined;
    const hasOtherPageOpened = !!address && pageBefore !== this.router.lastSuccessfulNavigation();
    const isNewer = running && newest && newest !== running;
    // The app doesn't reload if the player has opened another page during the check. A page that opened during the
    // app's start doesn't count, because the app itself opened it.
    if (!isNewer || (pageBefore && hasOtherPageOpened) || this.isPlayerBusy(address) || !isFirstTryFor(newest))
      return hasOtherPageOpened;
    if (address && !this.location.isCurrentPathEqualTo(address)) {
      // Changes the history directly, because the reload wouldn't wait for a navigation by the router.
      const url = this.location.prepareExternalUrl(address);
      if (inPlace) history.replaceState(null, '', url);
      else history.pushState(null, '', url);
    }
    this.document.location.reload();
    if (!address) this.followLastTap();
    return true;
  }

  /**
   * A reload takes a moment, and the player can still tap in that time. If he opens another page, the app reloads at
   * that page instead.
   */
  private followLastTap(): void {
    this.router.events.pipe(filter((event) => event instanceof NavigationStart)).subscribe(({ url }) => {
      if (!this.location.isCurrentPathEqualTo(url)) history.pushState(null, '', this.location.prepareExternalUrl(url));
      this.document.location.reload();
    });
  }

  private async newestMainScript(): Promise<string | undefined> {
    if (!mainScriptOf(this.document)) return undefined;
    const signal = AbortSignal.timeout(RESPONSE_TIMEOUT);
    const page = await fetch(this.document.baseURI, { cache: 'no-store', signal })
      .then((answer) => (answer.ok ? answer.text() : ''))
      .catch(() => '');
    return mainScriptOf(new DOMParser().parseFromString(page, 'text/html'));
  }

  private isPlayerBusy(address = this.router.url): boolean {
    // An unfinished form prevents the reload only if the player stays on the form's page. If he leaves that page, the
    // form is discarded anyway.
    const isStaying = pageOf(this.serializer, address) === pageOf(this.serializer, this.router.url);
    const found = this.document.querySelector(isStaying ? `${BEGUN}, .modal-open` : '.modal-open');
    return isCommandUnderWay() || !!found;
  }
}

const mainScriptOf = (page: Document): string | undefined =>
  page.querySelector(MAIN_SCRIPT)?.getAttribute('src') ?? undefined;

/** Allows one reload per release. If a cache kept returning the old page, the app would otherwise reload forever. */
function isFirstTryFor(release: string): boolean {
  try {
    if (sessionStorage.getItem(LOADED_FOR) === release) return false;
    sessionStorage.setItem(LOADED_FOR, release);
    return true;
  } catch {
    return false;
  }
}
