import type { TerminalHost } from '../../native/terminal-host';

export type AcceptorFunctions = Pick<
  TerminalHost,
  | 'TerminalEnableMoneyDeposit'
  | 'TerminalPauseMoneyDeposit'
  | 'TerminalDisableMoneyDeposit'
  | 'TerminalServerConfirmedMoneyTransaction'
  | 'TerminalGetMoneyDepositStatus'
>;
