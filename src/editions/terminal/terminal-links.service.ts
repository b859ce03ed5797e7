import { DOCUMENT, Service, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';

/** Addresses and headings of the texts that dialogs and forms link to, such as the terms. */
export const dialogTexts = {
  regulamin: 'Regulamin',
  'polityka-prywatnosci': 'Polityka prywatności',
  'odpowiedzialna-gra': 'Odpowiedzialna gra',
} as const;
export type DialogText = keyof typeof dialogTexts;

/**
 * Keeps customers at a terminal inside the app. Links to the operator's site open the app's page with the same path,
 * and all other links do nothing. A long press doesn't open the browser's menu, because that menu also leads out of the
 * app.
 */
@Service()
export class TerminalLinksService {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);

  /** The text, such as the terms, that is shown over the dialog or form that links to it. */
  readonly text = signal<DialogText | undefined>(undefined);

  constructor() {
    this.document.addEventListener('contextmenu', (event) => event.preventDefault());
    this.document.addEventListener('click', (event) => {
      const anchor = event.target instanceof Element ? event.target.closest('a') : null;
      // A cancelled click means that the router is already opening the link.
      if (!anchor?.href || event.defaultPrevented) return;
      event.preventDefault();
      const path = this.pathOf(anchor.href);
      const page = path?.split(/[/?#]/)[0] ?? '';
      if (anchor.closest('app-modal, form') && page in dialogTexts) this.text.set(page as DialogText);
      // Links in a text shown over a dialog or form do nothing: opening another page would close that dialog or form.
      else if (path !== undefined && !anchor.closest('dialog-text'))
        void this.router.navigateByUrl(`/${config.locale}/${path}`);
    });
  }

  private pathOf(address: string): string | undefined {
    const bases = [environment.gatewaysUrl.cms, new URL('.', this.document.baseURI).href];
    const base = bases.find((one) => address.startsWith(one));
    const path = base && address.slice(base.length).replace(new RegExp(`^${config.locale}/`), '');
    // A terminal can't show files of the operator's site, such as PDFs.
    return path === undefined || /\.\w+($|[?#])/.test(path) ? undefined : path;
  }
}
