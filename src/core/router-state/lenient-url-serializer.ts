import { DefaultUrlSerializer, type UrlTree } from '@angular/router';

/** Matches an address whose dialog has encoded brackets: "%28modal:…" instead of "(modal:…". */
const ENCODED_DIALOG = /^[^?#(]*%28(?:[^?#(]*\/\/)?modal(?::|%3A)[^?#(]*(?=$|[?#])/i;

/**
 * Corrects small errors in links, so that their pages still open. Examples are a "/" at the end and a "%" in the wrong
 * place.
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
