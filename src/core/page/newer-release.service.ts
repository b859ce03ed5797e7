import { Location } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { isCommandUnderWay } from '../requests/command';

/** The phone's package has no such script: all of its files stay with it. */
const MAIN_SCRIPT = 'script[type="module"][src^="main"]';
/** Remembers the release that the app was loaded anew for. */
const LOADED_FOR = 'loadedForRelease';
/** The player waits for a word meanwhile. */
const ANSWER_LIMIT = 4000;

/** A release takes the files of the one before it off the server, and an app that was open can load no more of itself. */
@Service()
export class NewerReleaseService {
  private readonly document = inject(DOCUMENT);
  private readonly location = inject(Location);

  /**
   * For code that couldn't be loaded: starts the app anew at the wanted address, or at the present one, if a newer
   * release is the cause and nothing that the player has begun would be lost. False when it stays as it is.
   * `inPlace` leaves no way back to the present address.
   */
  async take(address?: string, inPlace = false): Promise<boolean> {
    const [running, newest] = [mainScriptOf(this.document), await this.newestMainScript()];
    if (!running || !newest || newest === running || this.isPlayerBusy() || !isFirstTryFor(newest)) return false;
    if (address && !this.location.isCurrentPathEqualTo(address))
      if (inPlace) this.location.replaceState(address);
      else this.location.go(address);
    this.document.location.reload();
    return true;
  }

  private async newestMainScript(): Promise<string | undefined> {
    if (!mainScriptOf(this.document)) return undefined;
    const signal = AbortSignal.timeout(ANSWER_LIMIT);
    const page = await fetch(this.document.baseURI, { cache: 'no-store', signal })
      .then((answer) => (answer.ok ? answer.text() : ''))
      .catch(() => '');
    return mainScriptOf(new DOMParser().parseFromString(page, 'text/html'));
  }

  private isPlayerBusy(): boolean {
    return isCommandUnderWay() || !!this.document.querySelector('form.ng-dirty, .modal-open');
  }
}

const mainScriptOf = (page: Document): string | undefined =>
  page.querySelector(MAIN_SCRIPT)?.getAttribute('src') ?? undefined;

/** A stale copy of the page on the way would bring the old release back again and again. */
function isFirstTryFor(release: string): boolean {
  try {
    if (sessionStorage.getItem(LOADED_FOR) === release) return false;
    sessionStorage.setItem(LOADED_FOR, release);
    return true;
  } catch {
    return false;
  }
}
