import { Service } from '@angular/core';
import { tryHost } from './terminal-host';

@Service()
export class MerchantService {
  /** Opens the cash drawer where there is one. */
  pullOutCashbox(): void {
    tryHost((host) => host.TerminalFiscalDrawerOpen?.());
  }
}
