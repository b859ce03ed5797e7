import { DOCUMENT, Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';

const PAGES = ['https:', 'http:', 'file:'];

/**
 * Allows an address as the source of an iframe. Only addresses of pages are allowed, because a `javascript:` or `data:`
 * address could run as part of the app.
 */
@Pipe({ name: 'safeUrl' })
export class SafeUrlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);
  private readonly document = inject(DOCUMENT);

  transform(address: string | null | undefined): SafeResourceUrl | null {
    const url = address ? URL.parse(address, this.document.baseURI) : null;
    return url && PAGES.includes(url.protocol) ? this.sanitizer.bypassSecurityTrustResourceUrl(url.href) : null;
  }
}
