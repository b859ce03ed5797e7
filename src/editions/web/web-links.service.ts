import { DOCUMENT, Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { opensElsewhere } from '../../core/page/opens-elsewhere';

/**
 * Opens links in the operator's texts with the router if they are marked with `mobilePreventOpenLink`. The browser
 * itself would reload the whole app.
 */
@Service()
export class WebLinksService {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);

  constructor() {
    this.document.addEventListener('click', (event) => {
      const anchor = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href]');
      if (!anchor || anchor.getAttribute('mobilePreventOpenLink') !== 'true') return;
      const base = new URL('.', this.document.baseURI).href;
      if (event.defaultPrevented || opensElsewhere(event, anchor) || !anchor.href.startsWith(base)) return;
      event.preventDefault();
      void this.router.navigateByUrl(`/${anchor.href.slice(base.length)}`);
    });
  }
}
