import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { type UniversalLink, native } from '../../native/bridge';

/** Opens links to the operator's site inside the app. */
@Service()
export class UniversalLinksService {
  private readonly router = inject(Router);
  /** Address of the last link that has opened the app, until `takeRequestedUrl()` returns it. */
  lastRequestedUrl?: string;

  constructor() {
    native.onUniversalLink((link) => this.open(link));
  }

  /**
   * Returns the last link and forgets it, so that it can't open twice. The caller opens it in the phone's browser if
   * the app has no page for it.
   */
  takeRequestedUrl(): string | undefined {
    const url = this.lastRequestedUrl;
    this.lastRequestedUrl = undefined;
    return url;
  }

  private open({ url, host }: UniversalLink): void {
    this.lastRequestedUrl = url;
    const address = this.router.parseUrl(url.slice(url.indexOf(host) + host.length) || '/');
    address.queryParams = { ...address.queryParams, url };
    void this.router.navigateByUrl(address);
  }
}
