import { DefaultUrlSerializer, type UrlTree } from '@angular/router';

/** An address with a dialog whose brackets were all encoded on the way: "%28modal:…" in place of "(modal:…". */
const ENCODED_DIALOG = /^[^?#(]*%28(?:[^?#(]*\/\/)?modal(?::|%3A)[^?#(]*(?=$|[?#])/i;

/**
 * Links are typed and cut by people: a "%" that encodes nothing is read as itself, and a "/" at the end of a page's
 * address changes nothing. Programs that pass a link on may encode the brackets around a dialog.
 */
export class LenientUrlSerializer extends DefaultUrlSerializer {
  override parse(url: string): UrlTree {
    const address = url
      .replace(ENCODED_DIALOG, (path) => path.replace(/%28|%29|%3A/gi, decodeURIComponent))
      .replace(/^([^?#]*[^/?#])\/+(?=[?#]|$)/, '$1');
    try {
      return super.parse(address);
    } catch {
      return super.parse(address.replaceAll('%', '%25'));
    }
  }
}
