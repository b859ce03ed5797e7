/*
 * Checks how `HttpUserManagerService` builds form bodies and headers and switches the loading bar,
 * and then how `UnderscoreToCamelCaseService` renames keys. The first service runs against
 * Angular's fake backend, so nothing goes over the network, and a request exists only once
 * something subscribes to it. No interceptors are registered, so the headers checked here come
 * from the service itself.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { outcome } from './command';
import { HttpUserManagerService } from './http-user-manager.service';
import { PageLoadingBarService } from './page-loading-bar.service';
import { UnderscoreToCamelCaseService } from './underscore-to-camel-case.service';

describe('HttpUserManagerService', () => {
  let service: HttpUserManagerService;
  let backend: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    service = TestBed.inject(HttpUserManagerService);
    backend = TestBed.inject(HttpTestingController);
  });

  // Values are grouped by key, in the order in which the keys first appear. In `{ a: 1, b: { c: 2,
  // a: 3 } }` the nested `a` therefore joins the outer one before `c`, which gives `a=1&a=3&c=2`.
  // An empty string is still sent, but null and undefined are left out.
  it.each([
    [{ login: 'ab', password: 'x y' }, false, 'login=ab&password=x%20y'],
    [{ password: 'Gracz+2027', other: '=&?/@:$,;' }, false, 'password=Gracz%2B2027&other=%3D%26%3F%2F%40%3A%24%2C%3B'],
    [{ a: 1, b: { c: 2, a: 3 } }, false, 'a=1&a=3&c=2'],
    [{ ids: [1, 2], none: [] }, true, 'ids=1&ids=2'],
    [{ ids: [1, 2] }, false, ''],
    [{ no: false, empty: '', missing: undefined, nothing: null }, false, 'no=false&empty='],
  ])('encodes %o as a form body', (record, repeatArrays, expected) => {
    expect(service.createUrlEncoding(record, repeatArrays)).toBe(expected);
  });

  it('sends language, cookies and the type of the body', () => {
    document.cookie = 'csrftoken=from-cookie';
    // The service sets its language headers after the caller's, so the `en` given here must lose.
    outcome(service.post('/form', 'a=1', { headers: { 'Accept-Language': 'en' } })).subscribe();
    const form = backend.expectOne('/form').request;
    expect(form.withCredentials).toBe(true);
    expect(form.headers.get('Accept-Language')).toBe('pl-PL,pl');
    expect(form.headers.get('X-CSRFToken')).toBe('from-cookie');
    expect(form.headers.get('Content-Type')).toBe('application/x-www-form-urlencoded');

    // The service uses the multipart type only as a mark and removes it before sending.
    outcome(service.postFormData('/multipart', new FormData())).subscribe();
    expect(backend.expectOne('/multipart').request.headers.has('Content-Type')).toBe(false);
  });

  it('shows the loading bar while a request runs, however it ends', () => {
    const bar = TestBed.inject(PageLoadingBarService).shouldBeActivated;
    service.get('/quiet', {}).subscribe();
    expect(bar.value).toBe(false);
    service.get('/failing').subscribe({ error: () => undefined });
    expect(bar.value).toBe(true);
    backend.expectOne('/failing').error(new ProgressEvent('error'));
    expect(bar.value).toBe(false);
    // This request is never answered. `finalize` also runs on unsubscribing, so a cancelled
    // request hides the bar too.
    const left = service.get('/left').subscribe();
    left.unsubscribe();
    expect(bar.value).toBe(false);
  });
});

describe('UnderscoreToCamelCaseService', () => {
  const service = new UnderscoreToCamelCaseService();

  it.each([
    ['first_name', 'firstName'],
    ['a__b', 'aB'],
    ['a_', 'a'],
    ['_a_b', '_aB'],
    ['__a', '__a'],
    ['_', '__'],
  ])('renames %s to %s', (key, expected) => expect(service.removeUnderscoresFromKey(key)).toBe(expected));

  it('renames at every depth', () => {
    const born = new Date(0);
    const answer = [{ first_name: 'Jan', home_address: { post_code: '1' }, birth_date: born }];
    // The result of the call isn't used, so the keys must be renamed in the array itself. The date
    // must come through as a date, not as a nested record.
    service.toCamelCase(answer);
    expect(answer).toEqual([{ firstName: 'Jan', homeAddress: { postCode: '1' }, birthDate: born }]);
  });
});
