import { defineConfig } from 'vitest/config';

// Specs expect dates and times in the time zone in which the app is used.
process.env['TZ'] = 'Europe/Warsaw';

/** Settings for all specs. `ng test` runs those of the app, `vitest` those of the stand-in server and the tools. */
export default defineConfig({
  test: {
    globals: true,
    // Tests run in random order, so that none can depend on another. To repeat an order, set `SEED` to the seed that
    // the run has printed.
    sequence: { shuffle: { tests: true }, seed: Number(process.env['SEED'] ?? Date.now()) },
    // `npm test` runs compilers at the same time, so a test may have to wait long for a free processor core.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
