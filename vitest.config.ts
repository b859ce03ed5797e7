import { defineConfig } from 'vitest/config';

// Specs expect the days and hours of the country in which the app is used.
process.env['TZ'] = 'Europe/Warsaw';

/** For all specs: those of the app, which `ng test` compiles, and those of the stand-in server and the tools. */
export default defineConfig({
  test: {
    globals: true,
    // No test may depend on an earlier one. Each run prints its seed, which repeats the same order.
    sequence: { shuffle: { tests: true }, seed: Number(process.env['SEED'] ?? Date.now()) },
    // `npm test` runs compilers at the same time, so a test may have to wait long for a core.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
