import { defineConfig } from '@playwright/test';
import type { Options } from './e2e/support/test.ts';
import { findBrowser } from './tools/browser.mjs';

/**
 * The browsers and the stand-in servers need the same time zone, because the pages show dates that the servers have
 * formatted.
 */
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
  // Long enough for a machine on which several builds run at the same time.
  expect: { timeout: 30_000 },
  projects: [
    { name: 'phone' },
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
      // Keeps the browser from contacting its maker's servers at every start.
      args: ['--disable-quic', '--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
  },
});
