import { inject } from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { environment } from '../../environments/environment';
import { codeReader } from '../../shop/qrcode-scanner/code-reader';

/** The parts of the app that a cashier needs to unblock a terminal. */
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
 * Loads `PARTS` soon after the start: a terminal runs for weeks, and a newer release removes the older one's files from
 * the server. When any other part is missing, the terminal starts the newer release. It can't do so while it is
 * blocked, as a dialog is open then.
 */
export function loadAhead(): void {
  const parts = PARTS.map((load) => lazyCode(load));
  void inject(FirstOdds).idle.then(() => {
    for (const part of parts) void part.prepare();
  });
}
