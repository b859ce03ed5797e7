import { type HttpHandlerFn, type HttpHeaders, type HttpRequest, HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';
import { Subject, tap } from 'rxjs';
import { isForServices } from './services';

/** In ms: a clock that is wrong by less is left alone. Servers differ as well, and shown seconds must not jump. */
const TOLERANCE = 30_000;
/** The answers' `Date` header names whole seconds. */
const SECOND = 1000;

/**
 * The time by the services' clock, which their answers carry. A device's own may be hours wrong: whatever is compared with
 * a date from a server, or shown beside one, goes by this. For the length of a wait `Date.now()` will do.
 */
@Service()
export class ServerClock {
  /**
   * Emits when the time was corrected: what was worked out from an earlier `now` is wrong. Listeners hear of it before
   * the answer that has shown the error is handed on.
   */
  readonly corrected = new Subject<void>();
  /** How many ms the services' clock is ahead of the device's; 0 until they have answered. */
  private offset = 0;

  now(): number {
    return Date.now() + this.offset;
  }

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    if (!isForServices(request)) return next(request);
    const asked = Date.now();
    return next(request).pipe(tap((event) => event instanceof HttpResponse && this.compare(event.headers, asked)));
  }

  /**
   * An answer's date tells only between which two moments the present time lies: the answer was on its way for a while,
   * and a cache may have kept it.
   */
  private compare(headers: HttpHeaders, asked: number): void {
    const made = Date.parse(headers.get('Date') ?? '');
    const least = made - Date.now();
    const most = made + SECOND + greatestAge(headers) - asked;
    if (this.offset < least - TOLERANCE) this.offset = least;
    else if (this.offset > most + TOLERANCE) this.offset = most;
    else return;
    this.corrected.next();
  }
}

/**
 * The longest time for which a cache may have kept the answer. Only headers that pages of any origin can read are used.
 */
function greatestAge(headers: HttpHeaders): number {
  const rules = headers.get('Cache-Control') ?? '';
  if (/no-store|no-cache/i.test(rules)) return 0;
  const spans = rules.match(/\d+/g);
  if (spans) return spans.reduce((sum, seconds) => sum + Number(seconds) * SECOND, 0);
  return headers.has('Expires') || headers.has('Last-Modified') ? Infinity : 0;
}
