import { Service } from '@angular/core';
import { terminalHost } from './terminal-host';

@Service()
export class MerchantService {
  /** Opens the cash drawer where there is one. */
  pullOutCashbox(): void {
    terminalHost.TerminalFiscalDrawerOpen?.();
  }
}
