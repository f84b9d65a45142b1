import { expect, test } from 'vitest'
import { MAIN_QUEUE } from '../schema/uploadQueue'
import {
  createCompleteness,
  isPriorityComplete,
  isStoreFailure,
  priorityOfTables,
} from './completeness'
import { openTestLibrary } from './testLibrary'

test.each([
  [
    'reading local tables doesn’t wait for a download',
    ['client_state', 'refused_writes', MAIN_QUEUE],
    null,
  ],
  ['reading the search index waits for the notes', ['items_fts', 'client_state'], 2],
  ['reading the list of indexed words waits for the notes', ['items_fts_vocab'], 2],
  ['reading a table doesn’t wait for tables that are downloaded later', ['shared_note_access'], 1],
  [
    'reading several tables waits for the one that is downloaded last',
    ['shared_note_access', 'items'],
    2,
  ],
])('%s', (_case, tables, priority) => {
  expect(priorityOfTables(tables)).toBe(priority)
})

test.each([
  [
    'tables are complete if everything was downloaded before the disk failed',
    true,
    'disk I/O error',
    true,
  ],
  ['tables are complete even if others are still being downloaded', false, undefined, true],
  ['tables are complete if the network failed after their download', false, 'fetch failed', true],
  [
    'tables aren’t complete if the disk was full during the download',
    false,
    'database or disk is full',
    false,
  ],
])('%s', (_case, hasSynced, failure, complete) => {
  const downloadError = failure === undefined ? undefined : new Error(failure)
  const statusForPriority = (priority: number) => ({ priority, hasSynced: priority <= 2 })
  const status = { hasSynced, downloadError, statusForPriority }
  expect(isPriorityComplete(status, 2)).toBe(complete)
})

test.each([
  'powersync_control: internal',
  'NOT NULL constraint failed: items.content',
  'error SQLITE_BUSY',
])('the error "%s" comes from the database file', (message) => {
  expect(isStoreFailure(message)).toBe(true)
})

test.each([
  'a powersync_control: further in',
  'powersync_control: Sync protocol error: invalid text line',
  'The request timed out',
])('the error "%s" doesn’t come from the database file', (message) => {
  expect(isStoreFailure(message)).toBe(false)
})

test('notifies listeners when the download is complete, not at every change of the sync status', async () => {
  const db = await openTestLibrary()
  const { powersync } = db
  const status = { connected: false, hasSynced: false, statusForPriority: () => undefined }
  let reportStatus = () => {}
  Object.defineProperties(powersync, {
    currentStatus: { value: status },
    registerListener: {
      value(listener: { statusChanged(): void }) {
        reportStatus = listener.statusChanged
      },
    },
  })
  const change = (next: Partial<typeof status>) => {
    Object.assign(status, next)
    reportStatus()
  }
  let calls = 0
  createCompleteness(db).subscribe(() => calls++)
  change({ connected: true })
  expect(calls).toBe(0)
  change({ hasSynced: true })
  change({ connected: false })
  expect(calls).toBe(1)
  await db.close()
})
