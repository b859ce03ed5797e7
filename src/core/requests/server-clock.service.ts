import { type HttpHandlerFn, type HttpHeaders, type HttpRequest, HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';
import { Subject, tap } from 'rxjs';
import { isForServices } from './services';

/**
 * In ms: the app corrects its time only if a server's clock differs by more than this. The servers' clocks are never
 * exactly equal, so smaller corrections would make the time on the screen jump.
 */
const TOLERANCE = 30_000;
/** In ms: the precision of a response's `Date` header. */
const SECOND = 1000;

/**
 * Returns the time by the services' clock, because the device's own clock may be hours wrong. Use it for every time
 * that is compared with a date from a server.
 */
@Service()
export class ServerClock {
  /**
   * Emits when the time was corrected. Anything calculated from an earlier `now()` is wrong and must be calculated
   * again.
   */
  readonly corrected = new Subject<void>();
  /** In ms: how far the services' clock is ahead of the device's clock. */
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
   * Corrects `offset` if it contradicts the date of a response. That date gives only a range, because the response may
   * have been delayed or cached.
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
 * In ms: the longest time that the response may have been in a cache. The header `Age` can't be used, because browsers
 * hide it from pages of another origin.
 */
function greatestAge(headers: HttpHeaders): number {
  const rules = headers.get('Cache-Control') ?? '';
  if (/no-store|no-cache/i.test(rules)) return 0;
  const spans = rules.match(/\d+/g);
  if (spans) return spans.reduce((sum, seconds) => sum + Number(seconds) * SECOND, 0);
  return headers.has('Expires') || headers.has('Last-Modified') ? Infinity : 0;
}
