import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    // Names only what failed, with its output, and what was tried again.
    reporters: ['minimal', './scripts/secondTries.ts'],
    silent: 'passed-only',
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{core,client,design,app,server,scripts}/**/*.test.ts'],
          exclude: ['**/node_modules/**'],
          // Starts each file in half the processor time of a process.
          pool: 'threads',
          // Ends what hangs. Tests of speed measure processor time, which a busy machine doesn't change.
          testTimeout: 240_000,
          hookTimeout: 240_000,
          expect: { poll: { timeout: 60_000 } },
        },
      },
      {
        test: {
          name: 'browser',
          include: ['tests/browser/*.test.ts'],
          globalSetup: 'tests/browser/serveApp.ts',
          // On a busy machine each page takes half a minute to load.
          testTimeout: 240_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 60_000 } },
          // Where nobody watches, a crowded machine mustn't stop the rest. By hand, each failure shows.
          retry: process.env.CI ? 1 : 0,
        },
      },
    ],
  },
})
