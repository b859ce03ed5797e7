import { Service } from '@angular/core';
import { tryHost } from './terminal-host';

@Service()
export class MerchantService {
  /** Opens the cash drawer, if there is one. */
  pullOutCashbox(): void {
    tryHost((host) => host.TerminalFiscalDrawerOpen?.());
  }
}
