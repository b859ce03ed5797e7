import { Location } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { NavigationStart, Router, UrlSerializer } from '@angular/router';
import { filter } from 'rxjs';
import { pageOf } from '../dialogs/dialog-address';
import { isCommandUnderWay } from '../requests/command';

/**
 * The script whose name tells the release. The phone's package has no such script and needs none: a newer release takes
 * none of its files away.
 */
const MAIN_SCRIPT = 'script[type="module"][src^="main"]';
/** Key in the tab's storage: the release that the app was loaded anew for. */
const LOADED_FOR = 'loadedForRelease';
/** Milliseconds to wait for the name of the newest release: until then the player isn't told why nothing opens. */
const ANSWER_LIMIT = 4000;
/**
 * Forms that a reload would lose: somebody has typed in them, or they were sent and are still shown, since a payment
 * may be going on in a form's place.
 */
const BEGUN = '.ng-dirty, .ng-submitted';

/**
 * Starts the app anew when code couldn't be loaded because of a newer release: that one takes the old release's files
 * off the server, and an app that was open before still needs them.
 */
@Service()
export class NewerReleaseService {
  private readonly document = inject(DOCUMENT);
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  /** Address of the last page that the player wanted and that didn't load, until the reason is known. */
  private wanted?: string;

  /**
   * For code that couldn't be loaded. The app starts anew if a newer release is the cause and nothing that the player
   * has begun would be lost: at the wanted address, or else at the present one. The result is false when the player
   * must still be told of the failure. `inPlace` leaves no way back to the present address.
   */
  async take(address?: string, inPlace = false): Promise<boolean> {
    const page = this.router.lastSuccessfulNavigation();
    if (address) this.wanted = address;
    const [running, newest] = [mainScriptOf(this.document), await this.newestMainScript()];
    // Starting anew at the present address would forget the page that the player has tapped meanwhile.
    if (!address && (this.wanted || this.router.currentNavigation())) return false;
    this.wanted = undefined;
    // If another page has opened meanwhile, the player wants that one now. Only at the app's start this doesn't count:
    // there the new page merely stands in for the wanted one, which couldn't be loaded.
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

  /** Until the reload is done the old page goes on taking taps: the reload then leads to the page tapped last. */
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
    // Begun forms count only if the player stays on their page: whoever leaves it leaves them, too.
    const isStaying = pageOf(this.serializer, address) === pageOf(this.serializer, this.router.url);
    const found = this.document.querySelector(isStaying ? `${BEGUN}, .modal-open` : '.modal-open');
    return isCommandUnderWay() || !!found;
  }
}

const mainScriptOf = (page: Document): string | undefined =>
  page.querySelector(MAIN_SCRIPT)?.getAttribute('src') ?? undefined;

/**
 * The app starts anew only once for each release. If some cache still gave out the old page, it would start anew for
 * ever.
 */
function isFirstTryFor(release: string): boolean {
  try {
    if (sessionStorage.getItem(LOADED_FOR) === release) return false;
    sessionStorage.setItem(LOADED_FOR, release);
    return true;
  } catch {
    return false;
  }
}
