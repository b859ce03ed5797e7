import type { EnvironmentInjector } from '@angular/core';
import type { AcceptorFunctions } from './acceptor-functions';

/**
 * The imitated host's acceptor outside development and tests: it takes no notes, and its one deposit is never reported.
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
