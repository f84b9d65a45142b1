import { addRows, rowTimes } from '@fendles/client/database/testRows'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { note_text_updates } from '@fendles/client/schema/deviceTables'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { share_people } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { at } from '@fendles/core/values/at'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { askToConfirm } from '../../base/frame/askDecision'
import { syncFully } from '../../base/library/syncFully'
import { createMerger, mergeAccessLine, mergeFailure, mergeNotes } from './mergeNotes'

vi.mock('../../base/frame/appMessage')
vi.mock('../../base/frame/askDecision', () => ({ askToConfirm: vi.fn() }))
vi.mock('../../base/library/syncFully', () => ({ syncFully: vi.fn() }))
vi.mock('../../base/platform/network', () => ({ network: { isOnline: () => true } }))
vi.mock('../sharing/confirmSharing', () => ({}))

let client: LibraryClient
beforeEach(async () => {
  client = await openTestClient()
})
afterEach(() => client.close())

test('asks again if a sync shows that more people would see a merged note', async () => {
  const { id: keptId } = await client.write(makeNote, { content: 'Oat milk' })
  const { id: foldedId } = await client.write(makeNote, { content: 'Secret recipe' })
  const merge = { id: 'merge', primary_item_id: keptId, candidate_item_id: foldedId }
  await addRows(client.db, merge_suggestions, [{ ...merge, status: 'pending', ...rowTimes }])
  vi.mocked(syncFully).mockImplementation(async () => {
    const ana = { id: 'ana', note_id: keptId, user_id: 'ana', name: 'Ana', role: 'reader' }
    await addRows(client.db, share_people, [ana])
    return { kind: 'updated' }
  })
  vi.mocked(askToConfirm).mockResolvedValue(false)

  const pair = { keptId, foldedId }
  const shownAccessLine = await mergeAccessLine(client, pair)
  expect(shownAccessLine).toBeNull()
  // The person has already confirmed the merge.
  const merging = mergeNotes(client, {
    id: 'merge',
    question: 'Merge these two notes',
    shownAccessLine,
    ...pair,
  })
  await expect(merging).rejects.toThrow()
  expect(vi.mocked(askToConfirm).mock.calls).toMatchObject([
    [{ body: expect.stringContaining('Ana') }],
  ])
  const statuses = Sql`SELECT status FROM merge_suggestions`
  expect(await client.db.getAll(statuses)).toEqual([{ status: 'pending' }])
})

test('says who loses access to the note that a merge deletes', async () => {
  const { id: keptId } = await client.write(makeNote, { content: 'Oat milk' })
  const { id: foldedId } = await client.write(makeNote, { content: 'Oat milk!' })
  const ana = { id: 'ana', note_id: foldedId, user_id: 'ana', name: 'Ana', role: 'reader' }
  await addRows(client.db, share_people, [ana])
  const line = await mergeAccessLine(client, { keptId, foldedId })
  expect(line).toBe('Ana will no longer see the deleted note.')
})

test('syncs once for many merges, and again before a note is merged a second time', async () => {
  vi.mocked(syncFully).mockReset().mockResolvedValue({ kind: 'updated' })
  const ids: NoteId[] = []
  for (const content of ['Oats', 'Oat', 'Rye', 'Ryes', 'Oat?']) {
    ids.push((await client.write(makeNote, { content })).id)
  }
  const merge = createMerger()
  async function mergePair(kept: number, folded: number): Promise<void> {
    const [keptId, foldedId] = [at(ids, kept), at(ids, folded)]
    const row = { id: foldedId, primary_item_id: keptId, candidate_item_id: foldedId }
    await addRows(client.db, merge_suggestions, [{ ...row, status: 'pending', ...rowTimes }])
    await merge(client, { id: foldedId, question: '', shownAccessLine: null, keptId, foldedId })
  }
  await mergePair(0, 1)
  await mergePair(2, 3)
  expect(syncFully).toHaveBeenCalledTimes(1)
  await mergePair(0, 4)
  expect(syncFully).toHaveBeenCalledTimes(2)
})

test('doesn’t merge a note whose latest text the server has refused', async () => {
  vi.mocked(syncFully).mockReset().mockResolvedValue({ kind: 'updated' })
  const { id: keptId } = await client.write(makeNote, { content: 'Oat milk' })
  const { id: foldedId } = await client.write(makeNote, { content: 'Milk' })
  // A text update that is still unsent after the sync must have been refused.
  const update = { id: 'u', item_id: foldedId, update_bytes: new Uint8Array([1]) }
  await addRows(client.db, note_text_updates, [{ ...update, created_at: rowTimes.created_at }])
  const merge = { id: 'merge', question: '', shownAccessLine: null, keptId, foldedId }
  const failure = await mergeNotes(client, merge).catch(mergeFailure)
  expect(failure).toContain('the server didn’t accept the text of one of them')
})
