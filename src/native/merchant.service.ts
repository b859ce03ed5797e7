import { Service } from '@angular/core';

declare global {
  /** Given by the terminal's host program. */
  var TerminalFiscalDrawerOpen: (() => void) | undefined;
}

@Service()
export class MerchantService {
  /** Opens the cash drawer where there is one. */
  pullOutCashbox(): void {
    globalThis.TerminalFiscalDrawerOpen?.();
  }
}
