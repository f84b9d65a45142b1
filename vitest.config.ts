import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    // Names only what failed, with its output.
    reporters: ['minimal'],
    silent: 'passed-only',
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{core,client,design,app,server,scripts}/**/*.test.ts'],
          exclude: ['**/node_modules/**'],
          // Work that grows faster than its input takes minutes; a busy machine only seconds.
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'browser',
          include: ['tests/browser/*.test.ts'],
          globalSetup: 'tests/browser/serveApp.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
