import { DOCUMENT, Service, inject } from '@angular/core';

/** Leaves the app for an address. */
@Service()
export class RedirectUrlService {
  private readonly document = inject(DOCUMENT);

  redirectUrl(url: string): void {
    this.document.location.href = url;
  }
}
