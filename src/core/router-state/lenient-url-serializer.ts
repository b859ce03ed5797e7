import { DefaultUrlSerializer, type UrlTree } from '@angular/router';

/** Reads a "%" that encodes nothing as itself: links are typed and cut by people. */
export class LenientUrlSerializer extends DefaultUrlSerializer {
  override parse(url: string): UrlTree {
    try {
      return super.parse(url);
    } catch {
      return super.parse(url.replaceAll('%', '%25'));
    }
  }
}
