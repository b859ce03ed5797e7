import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import { type SignedDeposit, type SignedDepositData, hostWith, terminalHost } from '../../native/terminal-host';

const DISABLING = 2000;

/**
 * Controls the bank-note acceptor through the terminal's host. Errors are only logged, because they must neither hide
 * the credit nor delay its payout.
 */
@Service()
export class CashAcceptorHost {
  /** Emits each list of deposits from the terminal's host, requested or not. */
  readonly status = new Subject<SignedDeposit[]>();
  private lastStatus: SignedDeposit[] = [];

  constructor() {
    // Pauses the acceptor until the app can credit notes. It may still be enabled from before a reload of the page.
    this.pauseCashAcceptor();
    terminalHost.onTerminalMoneyDepositStatus = (deposits) => this.status.next(deposits);
  }

  async isAvailable(): Promise<boolean> {
    const host = hostWith(
      'TerminalEnableMoneyDeposit',
      'TerminalPauseMoneyDeposit',
      'TerminalDisableMoneyDeposit',
      'TerminalServerConfirmedMoneyTransaction',
      'TerminalGetMoneyDepositStatus',
      'TerminalGetMoneyDepositHardware',
    );
    let isSupported = false;
    await this.attempt(async () => {
      isSupported = !!(await host?.TerminalGetMoneyDepositHardware())?.deposit_supported;
    });
    return isSupported;
  }

  async getStatus(): Promise<SignedDeposit[]> {
    await this.attempt(async () => {
      this.lastStatus = (await terminalHost.TerminalGetMoneyDepositStatus?.()) ?? [];
    });
    return this.lastStatus;
  }

  async enableCashAcceptor(): Promise<void> {
    await this.attempt(() => terminalHost.TerminalEnableMoneyDeposit?.());
    await this.forceEmitCurrentStatus();
  }

  pauseCashAcceptor(): void {
    void this.attempt(() => terminalHost.TerminalPauseMoneyDeposit?.());
  }

  /**
   * Disables the banknote acceptor. Resolves after a delay, so that a note that is just being drawn in is counted, too.
   */
  async disableCashAcceptor(): Promise<void> {
    await this.attempt(() => terminalHost.TerminalDisableMoneyDeposit?.());
    await new Promise((resolve) => setTimeout(resolve, DISABLING));
    await this.forceEmitCurrentStatus();
  }

  confimTransactions(ids: readonly SignedDepositData['transaction_id'][]): void {
    for (const id of ids) void this.attempt(() => terminalHost.TerminalServerConfirmedMoneyTransaction?.(id));
  }

  async forceEmitCurrentStatus(): Promise<void> {
    this.status.next(await this.getStatus());
  }

  private async attempt(call: () => unknown): Promise<void> {
    try {
      await call();
    } catch (error) {
      console.error('The note acceptor has failed', error);
    }
  }
}
