import { defineConfig } from 'vitest/config';

/** Specs of the stand-in server and the tools. Those of the app run through `ng test`. */
export default defineConfig({
  test: {
    include: ['operator/**/*.spec.ts', 'tools/**/*.spec.ts'],
    environment: 'node',
    globals: true,
    // Compilers run at the same time.
    testTimeout: 30_000,
    hookTimeout: 60_000,
  },
});
