import { HttpErrorResponse } from '@angular/common/http';
import { reportError, startErrorReports, withoutSecrets } from './error-reports';

describe('error reports', () => {
  it('keeps what happens before the client has loaded, each error once', async () => {
    vi.useFakeTimers();
    const send = vi.fn();
    startErrorReports('https://key@reports.test/1', async () => send);
    const early = new Error('early');
    reportError(early);
    reportError(early);
    dispatchEvent(new ErrorEvent('error', { error: early }));
    expect(send).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(5000);
    reportError(new Error('late'));
    expect(send.mock.calls.map(([error]) => (error as Error).message)).toEqual(['early', 'late']);
    vi.useRealTimers();
  });

  it('sends neither answers nor queries', () => {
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
});
