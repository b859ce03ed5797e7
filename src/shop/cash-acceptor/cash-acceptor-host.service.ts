import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import {
  type SignedDeposit,
  type SignedDepositData,
  hostWith,
  terminalHost,
  tryHost,
} from '../../native/terminal-host';

const DISABLING = 2000;

/**
 * The bank-note acceptor, as the terminal's host program provides it. It may fail at any moment. That must neither hide
 * the credit nor delay its payout.
 */
@Service()
export class CashAcceptorHost {
  /** Every list of deposits that the terminal's host sends, whether the app has asked for it or not. */
  readonly status = new Subject<SignedDeposit[]>();
  private lastStatus: SignedDeposit[] = [];

  constructor() {
    // The acceptor may still be enabled from before the page load, and nobody would credit its notes yet.
    this.pauseCashAcceptor();
    terminalHost.onTerminalMoneyDepositStatus = (deposits) => this.status.next(deposits);
  }

  get isAvailableAPI(): boolean {
    const host = hostWith(
      'TerminalEnableMoneyDeposit',
      'TerminalPauseMoneyDeposit',
      'TerminalDisableMoneyDeposit',
      'TerminalServerConfirmedMoneyTransaction',
      'TerminalGetMoneyDepositStatus',
      'TerminalGetMoneyDepositHardware',
    );
    return !!tryHost(() => host?.TerminalGetMoneyDepositHardware().deposit_supported);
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

  /** Resolves when a note that was just being drawn in has been counted, too. */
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
