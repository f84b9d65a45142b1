import { type FreeId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import {
  delete_suggestions,
  fendleSuggestions,
  merge_suggestions,
} from '@fendles/core/schema/suggestionTables'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, noteRow, rowTimes } from '../../database/testRows'
import { acceptDeletion, undoDeletion } from '../../writes/notes/deletionSuggestions'
import { addNoteToFendle } from '../../writes/notes/noteFilings'
import { acceptMerge, dismissMerge, isMergeDone, undoMerge } from '../../writes/notes/noteMerges'
import { runWrite, type Write } from '../../writes/runWrite'
import { type Read, readOnce } from '../makeRead'
import { pendingDeletesRead, pendingFendlesRead, pendingMergesRead } from './suggestions'

const [kept, folded, empty, mergeId, deleteId] = Array.from({ length: 5 }, () => newId()) as [
  FreeId,
  FreeId,
  FreeId,
  FreeId,
  FreeId,
]
let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(
    db,
    notes,
    [kept, folded, empty].map((id) => noteRow({ id, content: id === empty ? '\n' : 'Soup' })),
  )
  const merge = { primary_item_id: kept, candidate_item_id: folded, status: 'pending' }
  await addRows(db, merge_suggestions, [{ id: mergeId, ...merge, ...rowTimes }])
  const deletion = { item_id: empty, reason: 'low_value', status: 'pending' }
  await addRows(db, delete_suggestions, [{ id: deleteId, ...deletion, ...rowTimes }])
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })
const ids = async (read: Read<{ id: string }>) => (await readOnce(db, read)).map(({ id }) => id)

test('a suggestion is shown until it is decided, and again after an undo', async () => {
  expect(await ids(pendingMergesRead())).toEqual([mergeId])
  await write(dismissMerge, mergeId)
  expect(await ids(pendingMergesRead())).toEqual([])
  await write(undoMerge, mergeId)
  expect(await ids(pendingMergesRead())).toEqual([mergeId])

  const proposed = { suggestionId: deleteId, noteId: empty }
  await write(acceptDeletion, proposed)
  expect(await ids(pendingDeletesRead())).toEqual([])
  await write(undoDeletion, proposed)
  expect(await ids(pendingDeletesRead())).toEqual([deleteId])
})

test('doesn’t suggest deleting an empty note once someone has written in it', async () => {
  expect(await ids(pendingDeletesRead())).toEqual([deleteId])
  await db.execute(Sql`UPDATE items SET content = 'The safe: 4711' WHERE id = ?`, [empty])
  expect(await ids(pendingDeletesRead())).toEqual([])
})

test('doesn’t suggest merging two notes once their texts differ in more than whitespace', async () => {
  await db.execute(Sql`UPDATE items SET content = ' Soup' || char(10) WHERE id = ?`, [folded])
  expect(await ids(pendingMergesRead())).toEqual([mergeId])
  await db.execute(Sql`UPDATE items SET content = 'Soup for two' WHERE id = ?`, [folded])
  expect(await ids(pendingMergesRead())).toEqual([])
})

test('a merge suggestion can’t be accepted once one of its notes has been deleted', async () => {
  expect(await isMergeDone(db, mergeId)).toBe(false)
  await db.execute(Sql`UPDATE items SET deleted_at = 'now' WHERE id = ?`, [folded])
  await expect(write(acceptMerge, mergeId)).rejects.toThrow('no longer proposed')
  expect(await isMergeDone(db, mergeId)).toBe(true)
})

test.each([
  ['deleted', Sql`deleted_at = 'now'`],
  ['archived', Sql`status = 'archived'`],
])('doesn’t suggest merging a note that was %s', async (_was, change) => {
  await db.execute(Sql`UPDATE items SET ${change} WHERE id = ?`, [folded])
  expect(await ids(pendingMergesRead())).toEqual([])
})

test('doesn’t suggest a new fendle inside “garden” once the person has filed the note on “kitchen”', async () => {
  const [garden, kitchen, id] = [newId(), newId(), newId()]
  await addRows(db, fendles, [fendleRow({ id: garden }), fendleRow({ id: kitchen })])
  const suggested = { name: 'Tomatoes', parent_category_id: garden, source_item_id: kept }
  const suggestion = { id, ...suggested, status: 'pending', ...rowTimes }
  await addRows(db, fendleSuggestions, [suggestion])
  await write(addNoteToFendle, kept, garden)
  expect(await ids(pendingFendlesRead())).toEqual([id])
  await write(addNoteToFendle, kept, kitchen)
  expect(await ids(pendingFendlesRead())).toEqual([])
})
