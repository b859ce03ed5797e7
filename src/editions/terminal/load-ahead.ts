import { inject } from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { environment } from '../../environments/environment';
import { codeReader } from '../../shop/qrcode-scanner/code-reader';

/**
 * The code that a cashier needs to unblock a terminal. It is loaded in advance, because a new release may remove it
 * from the server before it is needed.
 */
const PARTS: readonly (() => Promise<unknown>)[] = [
  () => import('../../shop/terminal-block/block-terminal.component'),
  () => import('../../shop/qrcode-login-generator/qrcode-login-modal.component'),
  () => import('../../shop/merchant-home/merchant-home.component'),
  () => import('../../ui/snackbar/ui-error-snack.component'),
  () => import('@angular/material/snack-bar'),
  () => import('@noble/hashes/scrypt.js'),
  () => codeReader(environment.terminal.barcodeType),
  () => import('node-forge'),
];

/**
 * Loads `PARTS` soon after the start, because each new release removes the old files from the server. Otherwise, a
 * terminal that is blocked after a release couldn't load the code that unblocks it.
 */
export function loadAhead(): void {
  const parts = PARTS.map((load) => lazyCode(load));
  void inject(FirstOdds).idle.then(() => {
    for (const part of parts) void part.prepare();
  });
}
