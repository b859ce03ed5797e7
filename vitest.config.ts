import { defineConfig } from 'vitest/config';

/** For all specs: those of the app, which `ng test` compiles, and those of the stand-in server and the tools. */
export default defineConfig({
  test: {
    globals: true,
    // No test may need another one before it.
    sequence: { shuffle: { tests: true } },
    // Compilers run at the same time.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
