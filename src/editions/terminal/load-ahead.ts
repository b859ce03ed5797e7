import { inject } from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { environment } from '../../environments/environment';
import { codeReader } from '../../shop/qrcode-scanner/code-reader';

/** The components and libraries that the app needs when a cashier unblocks a terminal. */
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
