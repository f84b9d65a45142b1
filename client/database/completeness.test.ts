import { expect, test } from 'vitest'
import { isPriorityComplete, isStoreFailure, priorityOfTables } from './completeness'

test.each([
  [['client_state', 'refused_writes', 'ps_crud'], null],
  [['items_fts', 'client_state'], 2],
  [['items_fts_vocab'], 2],
  [['shared_note_access'], 1],
  [['shared_note_access', 'items'], 2],
])('%j wait on priority %s', (tables, priority) => {
  expect(priorityOfTables(tables)).toBe(priority)
})

test.each([
  ['all downloaded, whatever failed since', true, 'disk I/O error', true],
  ['this priority downloaded', false, undefined, true],
  ['the network failed after that', false, 'fetch failed', true],
  ['the file has no room', false, 'database or disk is full', false],
])('%s', (_case, hasSynced, failure, complete) => {
  const downloadError = failure === undefined ? undefined : new Error(failure)
  const statusForPriority = (priority: number) => ({ priority, hasSynced: priority <= 2 })
  const status = { hasSynced, downloadError, statusForPriority }
  expect(isPriorityComplete(status, 2)).toBe(complete)
})

test.each([
  ['powersync_control: internal', true],
  ['NOT NULL constraint failed: items.content', true],
  ['error SQLITE_BUSY', true],
  ['a powersync_control: further in', false],
  ['The request timed out', false],
])('%s is a failure of the file: %s', (message, expected) => {
  expect(isStoreFailure(message)).toBe(expected)
})
