/*
 * Lists the functions that a request passes through, in this order; the answer comes back through
 * them in reverse. The query is encoded first, so the others receive the rewritten request.
 * `ServerClock` stands last and so measures closest to the network.
 */
import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { CsrfTokenInterceptor } from './csrf-token.interceptor';
import { DeviceHeaderInterceptor } from './device-header.interceptor';
import { ServerClock } from './server-clock.service';
import { TimeLimitInterceptor } from './time-limit.interceptor';
import { UrlEncodingInterceptor } from './url-encoding.interceptor';

export const requestPipeline: HttpInterceptorFn[] = [
  (request, next) => inject(UrlEncodingInterceptor).intercept(request, next),
  (request, next) => inject(DeviceHeaderInterceptor).intercept(request, next),
  (request, next) => inject(CsrfTokenInterceptor).intercept(request, next),
  (request, next) => inject(TimeLimitInterceptor).intercept(request, next),
  (request, next) => inject(ServerClock).intercept(request, next),
];
