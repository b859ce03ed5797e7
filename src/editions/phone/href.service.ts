import { DOCUMENT, Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { environment } from '../../environments/environment';
import { native } from '../../native/bridge';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { isPackageAddress } from '../../core/app-version/package-address';

/**
 * Delay in milliseconds before a mail, telephone or document link opens another app. It gives the page time to show its
 * reaction to the tap.
 */
const LEAVE_DELAY = 2000;

/** Decides whether a tapped link opens inside the app, in the in-app browser or in another app. */
@Service()
export class HrefService {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);

  constructor() {
    const tapShield = inject(TapShieldService);
    this.document.addEventListener('click', (event) => {
      const anchor = HrefService.findParent('A', event.target as Element | null) as HTMLAnchorElement | null;
      // A cancelled click means that the router is already opening the link.
      if (!anchor?.href || event.defaultPrevented) return;
      event.preventDefault();
      // Ignores the second tap of a double tap, which would hit whatever the link opens.
      tapShield.raise(event);
      this.openUrl(anchor.href, anchor.getAttribute('mobilePreventOpenLink') ?? undefined);
    });
  }

  static findParent(tagName: string, element: Element | null): Element | null {
    while (element && element.tagName.toLowerCase() !== tagName.toLowerCase()) element = element.parentElement;
    return element;
  }

  openUrl(url: string, preventOpenLink?: string): false {
    const base = new URL('.', this.document.baseURI).href;
    if (!URL.canParse(url, base)) return false;
    const target = new URL(url, base).href;
    const site = environment.gatewaysUrl.cms;
    // In the packaged app a path such as "/pl/promocje" points to the root of the file system, and not to the app's
    // folder.
    const root = target.startsWith(site) ? undefined : [base, 'file:///'].find((one) => target.startsWith(one));
    const inApp = root && target.slice(root.length);
    // A link such as "/pl/regulamin" would lead to a file on the phone. It gets the address of the operator's website
    // instead.
    const address = inApp === undefined ? target : site + inApp;
    const { protocol } = new URL(address);

    if (protocol === 'mailto:' || protocol === 'tel:') this.leave(address);
    else if (protocol !== 'https:' && protocol !== 'http:') return false;
    else if (isPackageAddress(address))
      void this.router.navigateByUrl(`/in-app-browser?url=${encodeURIComponent(address)}`);
    else if (/\.(pdf|docx)/.test(address)) this.leave(address);
    else if (preventOpenLink === 'true' && inApp !== undefined) void this.router.navigateByUrl(`/${inApp}`);
    else
      native
        .openBrowser(address.replaceAll('|', '%7C'), '_blank')
        ?.onLoadError((message) => console.error(`cannot open ${address}: ${message}`));
    return false;
  }

  private leave(address: string): void {
    setTimeout(() => native.openBrowser(address, '_system', 'location=yes'), LEAVE_DELAY);
  }
}
