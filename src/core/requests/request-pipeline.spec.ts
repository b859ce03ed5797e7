/*
 * Sends requests through the real `requestPipeline` to Angular's fake backend and looks at what
 * would have gone over the network. Tests share no token, because the services are created anew
 * for each one. Within a test, `readUserInfo` has to run first, since the CSRF token is stored
 * only when the user info is answered.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../environments/environment';
import { requestPipeline } from './request-pipeline';

const { userApi, walletApi, paymentApi, sportsBookApi, cms } = environment.gatewaysUrl;

describe('request pipeline', () => {
  let http: HttpClient;
  let backend: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(withInterceptors(requestPipeline)), provideHttpClientTesting()],
    });
    http = TestBed.inject(HttpClient);
    backend = TestBed.inject(HttpTestingController);
  });

  const send = (url: string, params?: Record<string, string>) => {
    http.get(url, { params }).subscribe();
    // Matches whatever is pending and fails unless that is exactly one request, so earlier
    // requests must be answered first.
    return backend.expectOne(() => true).request;
  };
  const readUserInfo = (body: object) => {
    http.get(`${userApi}user/info/`).subscribe();
    const sent = backend.expectOne(`${userApi}user/info/`);
    sent.flush(body);
    return sent.request;
  };

  // Only the first `?` starts the query and only the first `=` ends a name, so `/x?y=1` in the
  // last row is a single value. `flag` stays without a `=`.
  it.each([
    ['https://a.b/list', { ids: '1,2', q: 'a+b@c/d' }, 'https://a.b/list?ids=1%2C2&q=a%2Bb%40c%2Fd'],
    ['https://a.b/list?selections=1,2', undefined, 'https://a.b/list?selections=1%2C2'],
    ['https://a.b/list?next=/x?y=1&flag', { z: 'ż' }, 'https://a.b/list?next=%2Fx%3Fy%3D1&flag&z=%C5%BC'],
  ])('encodes the whole query of %s', (url, params, expected) => {
    expect(send(url, params).urlWithParams).toBe(expected);
  });

  it('sends the kind of device to the services, but not to the operator’s site', () => {
    expect(send(`${sportsBookApi}x`).headers.get('device')).toBe('web');
    expect(send(`${cms}pl/json/web-slider.json`).headers.has('device')).toBe(false);
  });

  // The last two addresses contain `userApi` but lie outside it: one has it in the query, and in
  // the other `..` leads out of it once the URL is resolved.
  it.each([
    [`${userApi}user/logout/`, 'token'],
    [`${walletApi}api/user/get-balance/`, 'token'],
    [`${paymentApi}x`, 'token'],
    [`${userApi}user/info/`, null],
    [`${sportsBookApi}x`, null],
    [`https://elsewhere.example/?back=${userApi}`, null],
    [`${userApi}../elsewhere/`, null],
  ])('sends %s the CSRF token %s', (url, token) => {
    expect(readUserInfo({ csrf_token: 'token' }).headers.has('X-CSRFToken')).toBe(false);
    expect(send(url).headers.get('X-CSRFToken')).toBe(token);
  });

  it('sends no token once the user info comes without one', () => {
    readUserInfo({ csrf_token: 'token' });
    // The second answer replaces the stored token with undefined.
    readUserInfo({});
    expect(send(`${userApi}x`).headers.has('X-CSRFToken')).toBe(false);
  });
});
