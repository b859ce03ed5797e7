import type { EnvironmentInjector } from '@angular/core';
import type { AcceptorFunctions } from './acceptor-functions';

/**
 * The imitated banknote acceptor in delivered packages. It accepts no notes. Its sample deposit lacks
 * `server_confirmed`, so the app never sends it to the sportsbook.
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
