import { globSync, readFileSync } from 'node:fs'
import { availableParallelism, setPriority } from 'node:os'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

// Browsers that root starts put themselves first. On a busy machine, the servers and tests that they wait
// for would hardly come to their turn.
try {
  setPriority(-8)
} catch {
  // Only root may, and nobody else needs to.
}

const LONG = /\/(?:tests\/browser|server\/trust)\/|\/longTexts\.speed/

/** Begins with the files that take minutes. Left to the end, one would run alone, with all others done. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId)
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

/** Ends what hangs, and not what a busy machine only slows: a page may take half a minute to load. */
const PATIENT = {
  testTimeout: 240_000,
  hookTimeout: 240_000,
  expect: { poll: { timeout: 60_000 } },
}

/** Half of the time, these tests wait for a disk or for other processes. */
const MORE_THAN_CORES = { maxWorkers: Math.ceil(1.5 * availableParallelism()) }

/** Tests that replace modules or load them anew. In a worker with other tests, those are loaded already. */
const NEED_OWN_WORKER = globSync('{app,design}/**/*.test.ts', {
  cwd: import.meta.dirname,
  exclude: ['**/node_modules/**'],
}).filter((file) => /vi\.mock\(|await import\(/.test(readFileSync(file, 'utf8')))

export default defineConfig({
  test: {
    // Most of a short run would go into compiling what an earlier one has compiled already.
    fsModuleCache: true,
    // Names only what failed, with its output, and what was tried again.
    reporters: ['minimal', './scripts/testProgress.ts', './scripts/secondTries.ts'],
    silent: 'passed-only',
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{core,client,server,scripts}/**/*.test.ts'],
          exclude: ['**/node_modules/**', '**/*.speed.test.ts'],
          // Many start processes, and for each the system first copies the one that starts it. So several small
          // ones are faster than one with all threads.
          pool: 'forks',
          // To load the server anew for each file would take longer than the tests.
          isolate: false,
          ...MORE_THAN_CORES,
          ...PATIENT,
        },
      },
      {
        test: {
          name: 'app',
          include: ['{app,design}/**/*.test.ts'],
          exclude: ['**/node_modules/**', ...NEED_OWN_WORKER],
          pool: 'threads',
          // To load the app's modules anew for each file would take half of the time.
          isolate: false,
          ...MORE_THAN_CORES,
          ...PATIENT,
        },
      },
      {
        test: {
          name: 'app-isolated',
          include: NEED_OWN_WORKER,
          // Starts each file in half the processor time of a process.
          pool: 'threads',
          ...MORE_THAN_CORES,
          ...PATIENT,
        },
      },
      {
        test: {
          // How long the server keeps others waiting: at the end and few at a time, as a crowded machine slows it.
          name: 'speed',
          include: ['{core,server}/**/*.speed.test.ts'],
          sequence: { groupOrder: 2 },
          maxWorkers: 4,
          // As in `npm start`: Linux provides memory for the longest texts several times as fast in large pages.
          env: { GLIBC_TUNABLES: 'glibc.malloc.hugetlb=1' },
          ...PATIENT,
          // Whoever else uses the machine slows some moments down. A fault is there each time.
          retry: 2,
        },
      },
      {
        test: {
          name: 'browser',
          include: ['tests/browser/*.test.ts'],
          globalSetup: 'tests/browser/serveApp.ts',
          sequence: { groupOrder: 1 },
          // Pages go on drawing while a test waits for them, so more workers than cores make the run slower.
          maxWorkers: availableParallelism(),
          isolate: false,
          ...PATIENT,
          // Where nobody watches, a crowded machine mustn't stop the rest. By hand, each failure shows.
          retry: process.env.CI ? 1 : 0,
        },
      },
    ],
  },
})
