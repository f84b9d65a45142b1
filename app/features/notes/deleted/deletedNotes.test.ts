import { ApiError } from '@fendles/app/base/api/ApiError'
import type { RefreshResult } from '@fendles/app/base/library/refreshClient'
import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import type { RestoredNote } from '@fendles/core/wire/noteActions'
import { expect, test, vi } from 'vitest'
import { readRecentlyDeleted } from './readRecentlyDeleted'
import { restoreDeletedNotes } from './restoreDeletedNotes'
import { withRestored } from './withRestored'

const UPDATED: RefreshResult = { kind: 'updated' }
const newIds = (count: number) => Array.from({ length: count }, newId)

/** A server that gives these answers one after the other, and repeats the last one. */
function server(...answers: (RestoredNote['status'] | Error)[]) {
  return vi.fn(async (ids: readonly NoteId[]) => {
    const status = answers.length > 1 ? answers.shift() : answers[0]
    if (status instanceof Error || !status) throw status
    return { results: ids.map((id) => ({ id, status, deletedTasks: 0 })) }
  })
}

test('restores many notes in several requests', async () => {
  const ids = newIds(450)
  const restore = server('restored')
  const outcome = await restoreDeletedNotes(ids, { refresh: async () => UPDATED, restore })
  expect(outcome).toMatchObject({ restoredIds: ids, message: '450 notes restored.' })
  expect(restore.mock.calls.map(([batch]) => batch.length)).toEqual([200, 200, 50])
})

test('says how many tasks of the restored notes are still deleted', async () => {
  const ids = newIds(2)
  const results = ids.map((id) => ({ id, status: 'restored' as const, deletedTasks: 2 }))
  const deps = { refresh: async () => UPDATED, restore: async () => ({ results }) }
  const outcome = await restoreDeletedNotes(ids, deps)
  expect(outcome.message).toBe('2 notes restored. 4 tasks are still deleted.')
  expect([...outcome.deletedTasks]).toEqual(ids.map((id) => [id, 2]))
})

const OFFLINE = new ApiError('No answer', 'network', null)
const REFUSED = new ApiError('Refused', 'http', 409, { message: 'Not now.' })

test.each([
  ['the note was restored', 1, ['restored'], ['updated', 'updated'], 1, '1 note restored.'],
  [
    'the restored note can’t be downloaded yet',
    1,
    ['restored'],
    ['updated', 'not_answering'],
    1,
    '1 note restored. Waiting for this phone to download restored notes.',
  ],
  [
    'the server no longer has the notes',
    2,
    ['not_found'],
    ['updated', 'updated'],
    0,
    '0 notes restored. 2 could not be restored and remain selected.',
  ],
  [
    'the phone is offline',
    1,
    ['restored'],
    ['offline'],
    0,
    'Restoring needs a connection. Your deleted notes are still here.',
  ],
  [
    'the phone goes offline after the first 200 notes',
    201,
    ['restored', OFFLINE],
    ['updated'],
    200,
    '200 notes restored. Could not restore the remaining notes. Try again.',
  ],
  ['the server refuses', 1, [REFUSED], ['updated'], 0, 'Not now.'],
] as const)(
  'tells the person when %s',
  async (_when, noteCount, answers, syncs, restored, message) => {
    const nextSyncs = [...syncs]
    const refresh = async () => ({ kind: nextSyncs.shift() ?? 'updated' }) as RefreshResult
    const outcome = await restoreDeletedNotes(newIds(noteCount), {
      refresh,
      restore: server(...answers),
    })
    expect([outcome.restoredIds.length, outcome.message]).toEqual([restored, message])
  },
)

const note = (id: string) => ({
  id: idFrom<NoteId>(id),
  title: id,
  excerpt: '',
  excerptCut: false,
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  deletedAt: '2026-03-01T10:00:00Z',
  fendleNames: [],
  subNotes: 0,
})

test('keeps restored notes at their place in the list of deleted notes', () => {
  const [a, b, c] = [note('a'), note('b'), note('c')]
  const later = { ...note('0'), deletedAt: '2026-03-02T10:00:00Z' }
  const shown = withRestored([later, c, a], new Map([['b', b]]))
  expect(shown.map(({ id }) => id)).toEqual(['0', 'c', 'b', 'a'])

  const deletedAgain = { ...b, deletedAt: '2026-03-03T10:00:00Z' }
  expect(withRestored([deletedAgain, a], new Map([['b', b]]))).toEqual([deletedAgain, a])
  // The server's list may still be from before the note was restored.
  expect(withRestored([{ ...b }, a], new Map([['b', b]]))[0]).toBe(b)
})

test('reads every page, lists each note once, and fails if the server repeats a page', async () => {
  const pages = {
    '': { notes: [note('a'), note('b')], moreNotes: true, notesCursor: 'after b' },
    'after b': { notes: [note('b'), note('c')], moreNotes: false, notesCursor: null },
  }
  const read = async (cursor: string = '') => pages[cursor as keyof typeof pages]
  expect((await readRecentlyDeleted(read)).map(({ id }) => id)).toEqual(['a', 'b', 'c'])
  const readSamePage = async () => ({ notes: [], moreNotes: true, notesCursor: 'here' })
  await expect(readRecentlyDeleted(readSamePage)).rejects.toThrow('did not say how to ask')
})
