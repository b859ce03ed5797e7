import { inject } from '@angular/core';
import { RouterPreloader } from '@angular/router';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';

/** What pages load only when they come to need it. */
const PARTS: readonly (() => Promise<unknown>)[] = [
  () => import('@angular/material/snack-bar'),
  () => import('../../shop/merchant-home/merchant-home.component'),
  () => import('../../ui/snackbar/ui-error-snack.component'),
  () => import('@fingerprintjs/fingerprintjs'),
  () => import('@noble/hashes/scrypt.js'),
  () => import('@zxing/browser'),
  () => import('dompurify'),
  () => import('jsqr'),
  () => import('node-forge'),
];

/**
 * A terminal runs for weeks, and a newer release takes the files of its own off the server. All of them come while nobody
 * waits for any: a blocked terminal couldn't even read the code that releases it.
 */
export function loadAhead(): void {
  const preloader = inject(RouterPreloader);
  const parts = PARTS.map((load) => lazyCode(load));
  void inject(FirstOdds).idle.then(() => {
    preloader.preload().subscribe();
    // With every page that opens it tries again what was out of reach.
    preloader.setUpPreloading();
    for (const part of parts) void part.prepare();
  });
}
