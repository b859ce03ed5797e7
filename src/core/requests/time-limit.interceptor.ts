import { HttpErrorResponse, type HttpHandlerFn, type HttpRequest } from '@angular/common/http';
import { Service } from '@angular/core';
import { throwError, timeout } from 'rxjs';

/** Milliseconds after which a request fails, unless it has a `timeout` of its own. */
const timeLimits = {
  /** For requests that only read. The limit is short, as the app soon sends such requests again, polls included. */
  read: 10_000,
  /** For requests that change something: the server may be talking to a bank meanwhile. */
  command: 30_000,
  /** An upload fails if it stalls for this long. As long as data is transferred, it may take any time. */
  standstill: 30_000,
} as const;

/**
 * Makes every request end: a browser allows six at a time to one server, so a few that hang would block the whole app.
 */
@Service()
export class TimeLimitInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    if (request.timeout !== undefined) return next(request);
    if (request.body instanceof FormData) {
      const stoodStill = () =>
        throwError(() => new HttpErrorResponse({ status: 0, statusText: 'Upload stood still', url: request.url }));
      return next(request.clone({ reportProgress: true })).pipe(
        timeout({ each: timeLimits.standstill, with: stoodStill }),
      );
    }
    const isRead = request.method === 'GET' || request.method === 'HEAD';
    return next(request.clone({ timeout: isRead ? timeLimits.read : timeLimits.command }));
  }
}
