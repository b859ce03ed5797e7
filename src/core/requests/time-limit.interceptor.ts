import { HttpErrorResponse, type HttpHandlerFn, type HttpRequest } from '@angular/common/http';
import { Service } from '@angular/core';
import { throwError, timeout } from 'rxjs';

/** Time limits for requests, in ms. Requests with a `timeout` of their own ignore them. */
const timeLimits = {
  /** For requests that only read data. The limit is short because the app soon repeats such requests. */
  read: 10_000,
  /** For requests that change something. The limit is longer because the server may have to wait for a bank. */
  command: 30_000,
  /** For uploads: an upload fails if no data are transferred for this long. Its total time isn't limited. */
  standstill: 30_000,
} as const;

/**
 * Ends requests that hang. A browser sends only six requests to a server at the same time, so a few hanging ones would
 * block the whole app.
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
