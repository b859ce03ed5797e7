import { defineConfig } from '@playwright/test';
import type { Options } from './e2e/support/test.ts';
import { findBrowser } from './tools/browser.mjs';

/** One time zone for the browsers and the stand-in servers: players read the dates that these servers write. */
const timezoneId = (process.env['TZ'] = 'Europe/Warsaw');

export default defineConfig<Options>({
  testDir: 'e2e',
  snapshotPathTemplate: '{testDir}/pictures/{arg}{ext}',
  outputDir: process.env['E2E_OUTPUT'] ?? 'test-results',
  fullyParallel: true,
  forbidOnly: !!process.env['CI'],
  // Each worker also runs a server and a browser, so three workers for every four cores keep all cores busy.
  workers: '75%',
  timeout: 240_000,
  // Several builds may share the machine.
  expect: { timeout: 30_000 },
  projects: [
    { name: 'phone' },
    // The web edition has what the phone app lacks: addresses, the browser's history and wide windows.
    {
      name: 'web',
      testMatch: /(lists|betslip|login|slow-line)\.spec/,
      grepInvert: /shift nothing/,
      use: { edition: 'web' },
    },
  ],
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'pl-PL',
    timezoneId,
    actionTimeout: 20_000,
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findBrowser(),
      // Without these switches the browser looks up its maker's hosts at every start.
      args: ['--disable-quic', '--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
  },
});
