import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openLibraryFile } from '@fendles/client/database/testLibrary'
import { afterEach, expect, test } from 'vitest'
import type { CheckConnection, CheckPort } from './checkPort'
import { errorText } from './errorText'
import { reportLines } from './reportLines'
import { runNativeLibraryCheck } from './runNativeLibraryCheck'

let folder: string | undefined
afterEach(async () => {
  if (folder) await rm(folder, { recursive: true })
  folder = undefined
})

type Changed = Partial<CheckPort> & {
  /** Replaces the results of SQL statements that contain the key. */
  answers?: Record<string, () => Record<string, unknown>[]>
}

/** Runs the check with a real SQLite and the real sync add-on, except for what a test changes. */
async function check({ answers = {}, ...changed }: Changed = {}) {
  folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  const db = openLibraryFile(folder, 'check.db')
  const connection: CheckConnection = {
    async execute(sql, params) {
      const answer = Object.entries(answers).find(([text]) => sql.includes(text))?.[1]
      return answer ? answer() : (await db.powersync.execute(sql, params)).array
    },
    loadAddon() {},
    dispose: () => db.close(),
  }
  const port: CheckPort = {
    platform: 'ios',
    openConnection: async () => connection,
    openThroughSyncLibrary: async () => '1.2.3',
    removeScratchFiles: async () => {},
    ...changed,
  }
  const result = await runNativeLibraryCheck(port)
  await db.close()
  return result
}

const failing = (error: unknown) => () => {
  throw error
}

test('passes if a library can be stored, even if the test files can’t be deleted', async () => {
  const removeScratchFiles = failing(new Error('The file is busy.'))
  const result = await check({ removeScratchFiles })
  expect(reportLines(result)).toEqual([
    'All 4 steps passed on this iPhone.',
    expect.stringMatching(/^Opened a test database\. SQLite 3\.\d+\.\d+\.$/),
    expect.stringMatching(/^Loaded the sync add-on\. Version \d.+\.$/),
    'The test files could not be deleted: The file is busy.',
  ])
})

const NO_MODULE = 'Base module not found. Did you do a pod install?'

test.each<[string, Changed, string, string]>([
  [
    'the build has no database library',
    { openConnection: failing(new Error(NO_MODULE)) },
    'Step 1 of 4 failed on this iPhone: Open a test database.',
    `The new database library is not in this build of the app. The build was made before it was added. (${NO_MODULE})`,
  ],
  [
    'the sync add-on doesn’t say its version',
    { answers: { powersync_rs_version: () => [{ version: '' }] } },
    'Step 2 of 4 failed on this iPhone: Load the sync add-on.',
    'The add-on loaded but did not say its version.',
  ],
  [
    'the build has no full-text search',
    { answers: { 'USING fts5(': failing(new Error('no such module: fts5')) } },
    'Step 3 of 4 failed on this iPhone: Search the words of notes.',
    'This build has no full-text search. The setting that turns it on was not read when the app was built. (no such module: fts5)',
  ],
  [
    'a search finds one note too many',
    { answers: { MATCH: () => [{ id: 'emoji-note' }, { id: 'hindi-note' }] } },
    'Step 3 of 4 failed on this iPhone: Search the words of notes.',
    'Searching for a word beside emoji found 2 notes, not the right one.',
  ],
  [
    'the sync library throws an empty string',
    { openThroughSyncLibrary: failing('') },
    'Step 4 of 4 failed on this iPhone: Open through the sync library.',
    'Open through the sync library failed: The library threw an empty message.',
  ],
])('explains the failure if %s', async (_case, changed, ...lines) => {
  const result = await check(changed)
  expect(reportLines(result)).toEqual(lines)
  const failed = result.steps.findIndex(({ status }) => status === 'failed')
  expect(result.steps.slice(failed + 1).every(({ status }) => status === 'skipped')).toBe(true)
})

const circular: { self?: unknown } = {}
circular.self = circular

test.each([
  ['null', null, 'The library threw nothing.'],
  ['error with a blank message', new RangeError(' '), 'RangeError'],
  ['object', { code: 5 }, '{"code":5}'],
  ['empty object', {}, 'The library threw something with no message.'],
  ['circular object', circular, 'The library threw something with no message.'],
])('describes a thrown %s', (_what, thrown, text) => {
  expect(errorText(thrown)).toBe(text)
})
