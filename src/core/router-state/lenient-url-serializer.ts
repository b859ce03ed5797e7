import { DefaultUrlSerializer, type UrlTree } from '@angular/router';

/**
 * Links are typed and cut by people: a "%" that encodes nothing is read as itself, and a "/" at the end of a page's
 * address changes nothing. What passes them on may encode the brackets around a dialog.
 */
export class LenientUrlSerializer extends DefaultUrlSerializer {
  override parse(url: string): UrlTree {
    const address = url
      .replace(/%28(modal)(?::|%3A)([^?#]*?)%29/i, '($1:$2)')
      .replace(/^([^?#]*[^/?#])\/+(?=[?#]|$)/, '$1');
    try {
      return super.parse(address);
    } catch {
      return super.parse(address.replaceAll('%', '%25'));
    }
  }
}
