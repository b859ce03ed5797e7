import { DOCUMENT, Service, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';

/** Addresses and headings of the terms and other pages that dialogs and forms ask the player to read. */
export const dialogTexts = {
  regulamin: 'Regulamin',
  'polityka-prywatnosci': 'Polityka prywatności',
  'odpowiedzialna-gra': 'Odpowiedzialna gra',
} as const;
export type DialogText = keyof typeof dialogTexts;

/**
 * A terminal shows the app and nothing else. Links to the operator's site open the app's own page of that name, and any
 * other link does nothing. The browser's context menu is disabled, as it has more ways out.
 */
@Service()
export class TerminalLinksService {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);

  /** The text shown over a dialog or form after its link was tapped there. */
  readonly text = signal<DialogText | undefined>(undefined);

  constructor() {
    this.document.addEventListener('contextmenu', (event) => event.preventDefault());
    this.document.addEventListener('click', (event) => {
      const anchor = event.target instanceof Element ? event.target.closest('a') : null;
      // If the router opens this link itself, it has cancelled the click already.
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
