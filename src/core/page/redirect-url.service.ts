import { DOCUMENT, Service, inject } from '@angular/core';

/** Leaves the app and opens another site in its place. */
@Service()
export class RedirectUrlService {
  private readonly document = inject(DOCUMENT);

  redirectUrl(url: string): void {
    this.document.location.href = url;
  }
}
