import { globSync, readFileSync } from 'node:fs'
import { availableParallelism, setPriority } from 'node:os'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

// Chromium raises its own priority when root starts it. On a busy machine, the servers and tests that it waits for
// would then hardly run, so raise theirs too.
try {
  setPriority(-8)
} catch {
  // Only root may do this, and only root needs to.
}

const LONG = /\/(?:tests\/browser|server\/trust)\/|\/longTexts\.speed/

/** Starts with the files that take minutes. Otherwise the last one would run alone after all others have finished. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId)
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

const FOR_BUSY_MACHINES = {
  // Only a test that hangs should reach these. On a busy machine, a page may take half a minute to load.
  testTimeout: 240_000,
  hookTimeout: 240_000,
  expect: { poll: { timeout: 60_000 } },
  // In CI, a test that fails once because the machine is busy mustn't fail the run, which lists it at the end. Locally,
  // each failure counts.
  retry: process.env.CI ? 1 : 0,
}

/** For tests that spend half of their time waiting for the disk or for other processes. */
const MORE_THAN_CORES = { maxWorkers: Math.ceil(1.5 * availableParallelism()) }

/** Tests that mock or reload modules. Each file needs a new worker, because a used one has already loaded them. */
const ISOLATED_TESTS = globSync('{app,design}/**/*.test.ts', {
  cwd: import.meta.dirname,
  exclude: ['**/node_modules/**'],
}).filter((file) => /vi\.mock\(|await import\(/.test(readFileSync(file, 'utf8')))

export default defineConfig({
  test: {
    // Reuses what earlier runs have compiled. Compiling it again would take most of a short run.
    fsModuleCache: true,
    reporters: ['minimal', './scripts/testProgress.ts', './scripts/secondTries.ts'],
    silent: 'passed-only',
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{core,client,server,scripts}/**/*.test.ts'],
          exclude: ['**/node_modules/**', '**/*.speed.test.ts'],
          // Many of these tests start processes, which takes longer the larger the current process is. So several
          // small processes are faster than one with many threads.
          pool: 'forks',
          // Loading the server again for each file would take longer than the tests.
          isolate: false,
          ...MORE_THAN_CORES,
          ...FOR_BUSY_MACHINES,
        },
      },
      {
        test: {
          name: 'app',
          include: ['{app,design}/**/*.test.ts'],
          exclude: ['**/node_modules/**', ...ISOLATED_TESTS],
          pool: 'threads',
          // Loading the app's modules again for each file would take half of the time.
          isolate: false,
          ...MORE_THAN_CORES,
          ...FOR_BUSY_MACHINES,
        },
      },
      {
        test: {
          name: 'app-isolated',
          include: ISOLATED_TESTS,
          // Starting a thread for each file takes half the processor time of starting a process.
          pool: 'threads',
          ...MORE_THAN_CORES,
          ...FOR_BUSY_MACHINES,
        },
      },
      {
        test: {
          // These tests measure time. They run last and in few workers, because a busy machine would slow them down.
          name: 'speed',
          include: ['{core,server}/**/*.speed.test.ts'],
          sequence: { groupOrder: 2 },
          maxWorkers: 4,
          // As in `npm start`: with large pages, Linux allocates memory for the longest texts several times as fast.
          env: { GLIBC_TUNABLES: 'glibc.malloc.hugetlb=1' },
          ...FOR_BUSY_MACHINES,
          // Other programs can slow down a single run. A real fault fails every time.
          retry: 2,
        },
      },
      {
        test: {
          name: 'browser',
          include: ['tests/browser/*.test.ts'],
          globalSetup: 'tests/browser/serveApp.ts',
          sequence: { groupOrder: 1 },
          // Pages keep drawing while a test waits for them, so more workers than cores would make the run slower.
          maxWorkers: availableParallelism(),
          isolate: false,
          ...FOR_BUSY_MACHINES,
        },
      },
    ],
  },
})
