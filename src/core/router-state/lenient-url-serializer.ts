import { DefaultUrlSerializer, type UrlTree } from '@angular/router';

/**
 * Links are typed and cut by people: a "%" that encodes nothing is read as itself, and a "/" at the end of a page's
 * address changes nothing.
 */
export class LenientUrlSerializer extends DefaultUrlSerializer {
  override parse(url: string): UrlTree {
    const address = url.replace(/^([^?#]*[^/?#])\/+(?=[?#]|$)/, '$1');
    try {
      return super.parse(address);
    } catch {
      return super.parse(address.replaceAll('%', '%25'));
    }
  }
}
