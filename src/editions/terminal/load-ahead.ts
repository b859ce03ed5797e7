import { inject } from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { environment } from '../../environments/environment';
import { codeReader } from '../../shop/qrcode-scanner/code-reader';

/** All that a cashier needs to release a blocked terminal. */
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
 * A terminal runs for weeks, and a newer release takes the files of its own off the server. One that is blocked by then
 * isn't started anew, for a dialog is open. Only these parts: any other that is missing brings the newer release.
 */
export function loadAhead(): void {
  const parts = PARTS.map((load) => lazyCode(load));
  void inject(FirstOdds).idle.then(() => {
    for (const part of parts) void part.prepare();
  });
}
