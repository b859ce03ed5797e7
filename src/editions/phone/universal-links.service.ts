import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { type UniversalLink, native } from '../../native/bridge';

/** Opens links to the operator's site inside the app. */
@Service()
export class UniversalLinksService {
  private readonly router = inject(Router);
  /** The address of the latest link that opened the app, until `takeRequestedUrl()` has returned it. */
  lastRequestedUrl?: string;

  constructor() {
    native.onUniversalLink((link) => this.open(link));
  }

  /** Returns the link only once: a later unknown address must not open it again. */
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
