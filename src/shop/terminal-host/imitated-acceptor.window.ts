import type { EnvironmentInjector } from '@angular/core';
import type { AcceptorFunctions } from './acceptor-functions';

/**
 * The imitated banknote acceptor that `?fakeApi=1` turns on in delivered packages. It takes no notes and only reports a
 * sample deposit. The sample deposit must not contain `server_confirmed: false`, because the app would then send it to
 * the sportsbook.
 */
export const imitatedAcceptor = (_injector: EnvironmentInjector): AcceptorFunctions => ({
  TerminalEnableMoneyDeposit: () => undefined,
  TerminalPauseMoneyDeposit: () => undefined,
  TerminalDisableMoneyDeposit: () => undefined,
  TerminalServerConfirmedMoneyTransaction: () => undefined,
  TerminalGetMoneyDepositStatus: () => [
    {
      signed_data: '{"id": "default_terminal", "utc_time": "2018-09-20 12:16:39", "deposit_value": "222"}',
      signature: 'signature',
    },
  ],
});
