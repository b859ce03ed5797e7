/*
 * Escapes the query of a request in both places where it can be: `UrlEncoder` rewrites the part
 * that is already in the address, and `HttpParams` gets a codec that escapes its entries when
 * Angular serializes them. Text in the address must arrive unescaped, because an existing "%20"
 * would become "%2520".
 */
import { type HttpHandlerFn, HttpParams, type HttpParameterCodec, type HttpRequest } from '@angular/common/http';
import { Service } from '@angular/core';

/** Escapes every character that has a meaning in a query. Angular's own codec leaves some of them unescaped. */
export class EncodeAllParameterCodec implements HttpParameterCodec {
  standardEncoding(text: string): string {
    return encodeURIComponent(text);
  }
  encodeKey(key: string): string {
    return this.standardEncoding(key);
  }
  encodeValue(value: string): string {
    return this.standardEncoding(value);
  }
  decodeKey(key: string): string {
    return decodeURIComponent(key);
  }
  decodeValue(value: string): string {
    return decodeURIComponent(value);
  }
}

class UrlEncoder {
  private readonly codec = new EncodeAllParameterCodec();

  urlHasParams(url: string): boolean {
    return url.includes('?');
  }

  getSeparatedUrlFromUrl(url: string): [address: string, query: string] {
    return splitAtFirst(url, '?');
  }

  /**
   * Separators are found before anything is escaped, so "a=b=c&d" becomes "a=b%3Dc&d". A "&"
   * inside a value would count as a separator.
   */
  encodeParams(query: string): string {
    return query
      .split('&')
      .map((item) => {
        // `splitAtFirst` needs a mark that occurs in the text. For "flag" without "=", it would
        // return "fla" and "flag".
        if (!item.includes('=')) return this.codec.encodeKey(item);
        const [key, value] = splitAtFirst(item, '=');
        return `${this.codec.encodeKey(key)}=${this.codec.encodeValue(value)}`;
      })
      .join('&');
  }

  encodeUrl(url: string): string {
    if (!this.urlHasParams(url)) return url;
    const [address, query] = this.getSeparatedUrlFromUrl(url);
    return `${address}?${this.encodeParams(query)}`;
  }
}

@Service()
export class UrlEncodingInterceptor {
  private readonly urlEncoder = new UrlEncoder();
  private readonly encoder = new EncodeAllParameterCodec();

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    const given = request.params;
    // `HttpParams` can't be changed and takes its codec only when created, so the entries are
    // copied into a new one. `append` returns the extended copy, and reading all values of a key
    // keeps repeated ones such as "a=1&a=2".
    const params = given
      .keys()
      .reduce(
        (all, key) => (given.getAll(key) ?? []).reduce((list, value) => list.append(key, value), all),
        new HttpParams({ encoder: this.encoder }),
      );
    return next(request.clone({ url: this.urlEncoder.encodeUrl(request.url), params }));
  }
}

/** Splits a text at the first `mark`. Any other `mark` belongs to the second part. */
function splitAtFirst(text: string, mark: string): [string, string] {
  const place = text.indexOf(mark);
  return [text.slice(0, place), text.slice(place + 1)];
}
