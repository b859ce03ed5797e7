import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { type Observable, firstValueFrom } from 'rxjs';
import { environment } from '../environments/environment';
import { Command, outcome } from '../core/requests/command';
import { withoutKeys } from '../core/requests/command.fixture';
import { UserServiceCalls } from './user-service-calls';

const done = (answer: unknown) => ({ state: 'done', answer });

class Calls extends UserServiceCalls {}

describe('calls of the account screens', () => {
  let calls: Calls;
  let backend: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    calls = TestBed.runInInjectionContext(() => new Calls());
    backend = TestBed.inject(HttpTestingController);
  });

  const { userApi, walletApi } = environment.gatewaysUrl;
  it.each<[string, (calls: Calls) => Observable<unknown> | Command, string, unknown]>([
    ['password', (c) => c.changePassword({ new_password: 'a+b' }), `${userApi}user/change_password/`, 'new_password=a%2Bb'],
    ['forced password', (c) => c.changePassword({}, true), `${userApi}user/change_password/force`, ''],
    ['limit', (c) => c.setMyLimit('deposit', 'D', 50), `${walletApi}api/user/set-limit/`, 'deposit_limit_period=D&deposit_limit=50'],
    ['refused consent', (c) => c.setGeneralDataProtectionRegulation(false), `${userApi}user/gdpr_agreements/`, ''],
    ['refused terms', (c) => c.acceptNewTerms(false), `${userApi}user/accept_terms/`, 'terms_version=3'],
    ['accepted terms', (c) => c.acceptNewTerms(true), `${userApi}user/accept_terms/`, 'accept_terms=True&terms_version=3'],
    ['provider data', (c) => c.getCashvioPaymentData(), `${userApi}cashvio/payment_data/?lang=pl`, null],
    ['scanned code', (c) => c.getCashvioPaymentData('1&2'), `${userApi}cashvio/payment_data/?lang=pl&pay_code=1%262`, null],
  ])('use the right address and body: %s', (_name, call, address, body) => {
    calls.termsVersion = '3';
    const asked = call(calls);
    (asked instanceof Command ? outcome(asked) : asked).subscribe();
    const { request } = backend.expectOne(({ urlWithParams }) => urlWithParams === address);
    expect(request.body).toBe(body);
  }); // prettier-ignore

  it.each([
    ['sms_verification on', (c: Calls) => c.isSmsVerificationEnabled(), { sms_verification: 1 }, true],
    ['no such key', (c: Calls) => c.isSmsVerificationEnabled(), {}, false],
    ['failed question', (c: Calls) => c.isSmsVerificationEnabled(), undefined, false],
    [
      'sent code',
      (c: Calls) => outcome(c.sendSmsVerificationCode('1')),
      { client_ref: 'r' },
      { state: 'done', answer: 'r' },
    ],
    ['lost code', (c: Calls) => outcome(c.sendSmsVerificationCode('1')), undefined, { state: 'unknown' }],
    ['saved income source', (c: Calls) => outcome(c.acceptIncomeSourceTerms({})), { status: 'success' }, done(true)],
    ['refused income source', (c: Calls) => outcome(c.acceptIncomeSourceTerms({})), { status: 'error' }, done(false)],
    ['terms accepted without a word', (c: Calls) => outcome(c.acceptNewTerms(true)), {}, { state: 'unknown' }],
    ['terms declined without a word', (c: Calls) => outcome(c.acceptNewTerms(false)), {}, done(false)],
    ['income source without a word', (c: Calls) => outcome(c.acceptIncomeSourceTerms({})), {}, { state: 'unknown' }],
  ])('read the answer: %s', async (_name, call, answer, expected) => {
    withoutKeys();
    const result = firstValueFrom<unknown>(call(calls));
    const sent = backend.expectOne(() => true);
    if (answer) sent.flush(answer);
    else sent.error(new ProgressEvent('error'));
    expect(await result).toEqual(expected);
  });
});
