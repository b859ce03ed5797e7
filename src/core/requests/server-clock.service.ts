import { type HttpHandlerFn, type HttpHeaders, type HttpRequest, HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';
import { Subject, tap } from 'rxjs';
import { isForServices } from './services';

/** In ms: a smaller error isn't corrected. Servers differ as well, and the seconds on the screen must not jump. */
const TOLERANCE = 30_000;
/** The answers' `Date` header names whole seconds. */
const SECOND = 1000;

/**
 * The time by the services' clock, taken from their answers. The device's own clock may be hours wrong, so this one is
 * used for everything that is compared with a date from a server, or shown beside one. To measure a wait, `Date.now()`
 * will do.
 */
@Service()
export class ServerClock {
  /**
   * Emits when the time was corrected: whatever was calculated from an earlier `now()` is wrong. Listeners run before
   * the answer that revealed the error is passed on.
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
   * An answer's date only says between which two moments the present time lies: the answer took a while to arrive, and
   * a cache may have kept it.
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
