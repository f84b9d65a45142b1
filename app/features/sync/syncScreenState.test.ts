import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { NOTHING_UNSENT } from '@fendles/client/library/unsentWork'
import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import { describe, expect, test } from 'vitest'
import { inStep, offline, waiting } from '../../base/library/sampleStatus'
import { syncRowMeta } from './syncRowMeta'
import { syncScreenState } from './syncScreenState'

const NOW = Date.parse('2026-05-04T10:00:00Z')
const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

const change: NotTakenChange = {
  opId: 'op',
  entity: 'item',
  reason: 'server_refused',
  code: 'not_allowed',
  message: 'You may only read this note.',
  refusedAt: new Date(NOW - HOUR).toISOString(),
  sentName: null,
  field: null,
  isHere: 1,
  name: null,
  title: 'Soup',
  content: 'Leeks',
  fendleNames: null,
}

function screen(
  library: Partial<LibraryStatus> = {},
  refused: Partial<NotTakenChange>[] = [],
  below: { toReview?: number; leftBehind?: number } = {},
) {
  return syncScreenState({
    library: { ...inStep, ...library },
    refused: refused.map((sample) => ({ ...change, ...sample })),
    toReview: 0,
    leftBehind: 0,
    ...below,
    now: NOW,
  })
}

test.each([
  ['before the first sync', 'Never synced on this device', null],
  ['44 seconds after a sync', 'Last synced just now', 44 * SECOND],
  ['after the clock was set back', 'Last synced just now', -10 * SECOND],
  ['45 seconds after a sync', 'Last synced 1 min ago', 45 * SECOND],
  ['89 minutes after a sync', 'Last synced 1 hr ago', 89 * MINUTE],
  ['90 minutes after a sync', 'Last synced 2 hr ago', 90 * MINUTE],
  ['24 hours after a sync', 'Last synced 1 day ago', 24 * HOUR],
  ['36 hours after a sync', 'Last synced 2 days ago', 36 * HOUR],
])('%s, an offline device shows “%s”', (_when, line, elapsed) => {
  const lastSyncedAt = elapsed === null ? null : NOW - elapsed
  expect(screen({ ...offline, lastSyncedAt }).freshness).toBe(line)
})

test('a connected device shows “Last synced just now”, unless it is still downloading', () => {
  const lastSyncedAt = NOW - HOUR
  expect(screen({ lastSyncedAt }).freshness).toBe('Last synced just now')
  const line = screen({ lastSyncedAt, downloadProgress: 0.5 }).freshness
  expect(line).toBe('Last synced 1 hr ago')
})

test.each<[string, Partial<LibraryStatus>, object]>([
  ['in step', {}, { kind: 'idle' }],
  ['sending', waiting(2), { kind: 'syncing' }],
  ['offline', { ...offline, ...waiting(2) }, { kind: 'offline', title: 'You’re offline' }],
  [
    'waiting for the server for 4 minutes',
    { ...waiting(2), serverSilentMinutes: 4 },
    { kind: 'syncing' },
  ],
  [
    'waiting for the server for 7 minutes',
    { ...waiting(2), serverSilentMinutes: 7 },
    { kind: 'error', line: expect.stringContaining('7 minutes') },
  ],
  [
    'signed out',
    { trouble: { kind: 'refused', detail: 'invalid_token' } },
    { kind: 'error', title: 'This device is signed out' },
  ],
  [
    'open in another window',
    { storageProblem: { kind: 'held_by_other_tab', detail: '' } },
    { kind: 'error', title: 'Your library is open in another window' },
  ],
])('shows the status of a library that is %s', (_how, library, status) => {
  expect(screen(library).status).toMatchObject(status)
})

test('shows the progress of the first download, even while it is interrupted', () => {
  const begun = { firstLoadComplete: false, downloadProgress: 0.34, lastSyncedAt: null }
  expect(screen(begun)).toMatchObject({
    freshness: null,
    download: { title: 'Downloading your library', progress: 0.34 },
    nothingWaiting: null,
  })
  expect(screen({ ...begun, ...offline })).toMatchObject({
    freshness: 'Never synced on this device',
    download: { title: 'Your library isn’t all here yet', progress: 0.34 },
  })
})

test('shows the progress of a large download after the first one', () => {
  const later = { downloadProgress: 0.5, isDownloadLarge: true, lastSyncedAt: NOW - HOUR }
  const download = { title: 'Downloading what’s new', progress: 0.5 }
  expect(screen(later)).toMatchObject({ freshness: null, download })
  expect(screen({ ...later, ...offline }).download).toBeNull()
})

test.each<[string, Partial<LibraryStatus>, Partial<NotTakenChange>[], string | null | undefined]>([
  [
    'says that every change has reached the server',
    {},
    [],
    'Every change on this device has reached the server.',
  ],
  [
    'doesn’t claim that every change has reached the server while a note is unfinished',
    { unsent: { ...NOTHING_UNSENT, unfinishedNotes: 1, total: 1 } },
    [],
    null,
  ],
  ['mentions refused changes', {}, [{}], 'Some changes need review below.'],
  ['doesn’t say “Nothing is waiting” while a change is being sent', waiting(2), [{}], undefined],
])('%s', (_what, library, refused, line) => {
  expect(screen(library, refused).nothingWaiting?.line).toBe(line)
})

test.each([
  [
    'data that an update couldn’t move',
    { leftBehind: 2 },
    'Listed below is what has not been moved.',
  ],
  [
    'a refused note rather than data that an update couldn’t move',
    { leftBehind: 2, toReview: 1 },
    'Some changes need review below.',
  ],
])('below “Nothing is waiting”, mentions %s', (_what, below, line) => {
  expect(screen({}, [], below).nothingWaiting?.line).toContain(line)
})

test.each<[string, Partial<LibraryStatus>, number, object | null]>([
  ['in step', {}, 0, null],
  ['sending', waiting(1204), 0, { text: '1,204 syncing', emphatic: false }],
  ['offline', { ...offline, ...waiting(3) }, 0, { text: '3 waiting', emphatic: false }],
  ['signed out', { trouble: { kind: 'refused', detail: '' } }, 0, { text: 'Signed out' }],
  ['sending, with two refused changes', waiting(3), 2, { text: '2 not taken', emphatic: true }],
])('the Sync row in Settings summarizes a library that is %s', (_how, library, notTaken, meta) => {
  const summary = syncRowMeta({ ...inStep, ...library }, notTaken)
  if (meta) expect(summary).toMatchObject(meta)
  else expect(summary).toBeNull()
})

describe('refused changes', () => {
  const rowOf = (sample: Partial<NotTakenChange>) => screen({}, [sample]).notTaken?.rows[0]

  test.each<[string, Partial<NotTakenChange>, string, string]>([
    [
      'a change to a note',
      {},
      'Note “Soup”',
      'You may only read this note. The server’s version is back.',
    ],
    [
      'a change to a note without a title',
      { title: null, message: '  ' },
      'Note “Leeks”',
      'The server’s version is back.',
    ],
    [
      'a new name for a fendle',
      { entity: 'category', name: 'Food', sentName: 'Meals', message: 'Taken\n already' },
      'Fendle “Meals”',
      'Taken already. Back to “Food”.',
    ],
    [
      'a change to a thing that is gone',
      { entity: 'entity', isHere: 0, title: null, content: null, sentName: 'Call', message: 'No!' },
      'Thing “Call”',
      'No! The server does not have it, so it is gone from this phone too.',
    ],
    [
      'a change to a layout',
      { entity: 'account_layout', isHere: 0, title: null, content: null, message: null },
      'Bottom bar or library sections',
      'The server’s version is back.',
    ],
    [
      'a change to a filing',
      { entity: 'item_category', message: null },
      'Filing',
      'The server’s version is back.',
    ],
    [
      'a change to a task',
      { entity: 'task_action', message: null },
      'Task changes',
      'The task change was not saved.',
    ],
    [
      'a change with a technical error message',
      { entity: 'from later', reason: 'not_understood', message: 'ZodError: …' },
      'Change',
      'Fendles could not send this change. The server’s version is back.',
    ],
    [
      'adding a note to a read-only fendle',
      { entity: 'item_category', code: 'fendle_read_only', message: null },
      'Soup',
      'Not added to that fendle. You can only read it. The note is in your library.',
    ],
  ])('%s is listed with what happened to it', (_of, sample, title, message) => {
    expect(rowOf(sample)).toMatchObject({ title, message })
  })

  test('a change can be dismissed once the server’s version has been restored', () => {
    const at = (ms: number) => new Date(ms).toISOString()
    const { notTaken } = screen({ lastSyncedAt: NOW - MINUTE }, [
      { opId: 'fresh', refusedAt: at(NOW - MINUTE + 1) },
      { opId: 'undone', refusedAt: at(NOW - MINUTE) },
    ])
    expect(notTaken?.dismissable).toEqual(['undone'])
    expect(notTaken?.rows[0]?.message).toContain('comes back on the next sync')
  })

  test('changes to recipes aren’t in this list, because they are reviewed separately', () => {
    const { notTaken, nothingWaiting } = screen({}, [{ entity: 'recipe_record' }], { toReview: 1 })
    expect(notTaken).toBeNull()
    expect(nothingWaiting?.line).toBe('Some changes need review below.')
  })
})
