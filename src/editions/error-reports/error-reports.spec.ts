import { HttpErrorResponse } from '@angular/common/http';
import { ReportingErrorHandler, reportError, startErrorReports, withoutSecrets } from './error-reports';

describe('error reports', () => {
  it('keeps errors until the report client has loaded, and reports each one once, also errors that the app has caught', async () => {
    vi.useFakeTimers();
    vi.spyOn(console, 'error').mockReturnValue();
    const send = vi.fn();
    startErrorReports('https://key@reports.test/1', async () => send);
    const early = new Error('early');
    reportError(early);
    reportError(early);
    dispatchEvent(new ErrorEvent('error', { error: early }));
    new ReportingErrorHandler().handleError(early);
    expect(send).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(5000);
    for (let time = 0; time < 2; time++) {
      console.error('cannot load json file: https://operator.test/pl/json/web-menu.json');
      console.error('The voucher is not printed', 'Brak papieru');
      console.error('No picture', new TypeError('from https://operator.test/v.png?code=secret'));
    }
    expect(send.mock.calls.map(([error]) => String(error))).toEqual([
      'Error: early',
      'Error: The voucher is not printed: Brak papieru',
      'TypeError: No picture: from https://operator.test/v.png',
    ]);
    vi.restoreAllMocks();
    vi.useRealTimers();
  });

  it('sends neither the server’s answers nor the queries of addresses', () => {
    const failed = new HttpErrorResponse({
      status: 406,
      url: 'https://operator.test/user/edit_sms_code/?phone=500600700',
      error: { csrf_token: 'secret' },
    });
    const { name, message, ...others } = withoutSecrets(failed);
    expect([name, others]).toEqual(['HttpErrorResponse', {}]);
    expect(message).toContain('/user/edit_sms_code/');
    expect(message).not.toContain('500600700');
  });

  it.each([
    [
      'failed at https://a.test/_api/v1/betslip/details/K3JX90TQ2LMN4B7VWZ81RC: 500',
      'failed at https://a.test/_api/v1/betslip/details/…: 500',
    ],
    ['cannot open https://pay.test/t/9f8e7d6c5b4a: offline', 'cannot open https://pay.test/t/…: offline'],
    ['at f (https://a.test/chunk-K3JX90TQ.js:2:3456)', 'at f (https://a.test/chunk-K3JX90TQ.js:2:3456)'],
    // An error's message may be null. `console.error` must report such an error without throwing. Otherwise, the rest
    // of the `catch` block that called `console.error` would be skipped.
    [null, 'null'],
  ])('reports "%s" without the codes in its paths', (text, reported) => {
    expect(withoutSecrets({ message: text }).message).toBe(reported);
  });
});
