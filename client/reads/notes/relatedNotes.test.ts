import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_pairs, note_related } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, GONE, noteRow, rowTimes } from '../../database/testRows'
import { acceptMerge, undoMerge } from '../../writes/notes/noteMerges'
import { clearNotePair, setNotePair } from '../../writes/notes/notePairs'
import { runWrite } from '../../writes/runWrite'
import { readOnce } from '../makeRead'
import { noteMergedIntoRead } from './mergedNotes'
import { relatedNoteOf, relatedNotesRead } from './relatedNotes'

const [open, duplicate, topic, linked] = [newId(), newId(), newId(), newId()]
const [unrelated, unlinked, gone, mergeId] = [newId(), newId(), newId(), newId()]
let db: TestLibrary
beforeAll(async () => {
  db = await openTestLibrary()
  const names = { open, duplicate, topic, linked, unrelated, unlinked }
  await addRows(db, notes, [
    ...Object.entries(names).map(([title, id]) => noteRow({ id, title })),
    noteRow({ id: gone, title: 'gone', ...GONE }),
  ])
  const related = { item_id: open, ...rowTimes }
  await addRows(db, note_related, [
    { id: '1', related_id: topic, rank: 0, reason_type: 'same_topic', ...related },
    { id: '2', related_id: duplicate, rank: 1, reason_type: 'duplicate', ...related },
    { id: '3', related_id: unrelated, rank: 2, reason_type: 'same_topic', ...related },
    // The server doesn't know yet that the person removed this link.
    { id: '4', related_id: unlinked, rank: 3, reason_type: 'linked', ...related },
    { id: '5', related_id: gone, rank: 4, reason_type: 'same_topic', ...related },
  ])
  await addRows(db, note_pairs, [
    { id: '1', item_a: linked, item_b: open, kind: 'linked', ...rowTimes },
    { id: '2', item_a: unrelated, item_b: open, kind: 'not_related', ...rowTimes },
    { id: '3', item_a: open, item_b: unlinked, kind: 'linked', ...rowTimes, ...GONE },
  ])
  const merge = { primary_item_id: duplicate, candidate_item_id: open, ...rowTimes }
  await addRows(db, merge_suggestions, [{ id: mergeId, status: 'pending', ...merge }])
})
afterAll(() => db.close())

const related = async () =>
  (await readOnce(db, relatedNotesRead(open))).map(relatedNoteOf).map(({ title }) => title)

test('shows linked notes first, and hides notes that the person marked as unrelated', async () => {
  expect(await related()).toEqual(['linked', 'duplicate', 'topic'])
  const pair = { noteId: open, otherNoteId: topic }
  await runWrite(db, setNotePair, [{ ...pair, kind: 'linked' }])
  expect(await related()).toEqual(['linked', 'topic', 'duplicate'])
  await runWrite(db, clearNotePair, [{ ...pair, kind: 'linked' }])
  expect(await related()).toEqual(['linked', 'duplicate', 'topic'])
})

test('shows a merge suggestion until it is accepted, and again after an undo', async () => {
  const merge = async () => {
    const rows = await readOnce(db, relatedNotesRead(open))
    return rows.map(relatedNoteOf).flatMap((note) => note.merge ?? [])
  }
  expect(await merge()).toEqual([{ id: mergeId, keptNoteId: duplicate }])
  await runWrite(db, acceptMerge, [mergeId])
  // The duplicate is hidden immediately, before the server has merged the notes.
  expect(await related()).toEqual(['linked', 'topic'])
  await expect(runWrite(db, acceptMerge, [mergeId])).rejects.toThrow('no longer proposed')

  // The note's page switches to the kept note only after the server has merged the two.
  const mergedInto = () => readOnce(db, noteMergedIntoRead(open))
  expect(await mergedInto()).toEqual([])
  await db.execute(Sql`UPDATE items SET deleted_at = ? WHERE id = ?`, [GONE.deleted_at, open])
  expect(await mergedInto()).toEqual([{ id: duplicate }])
  await runWrite(db, undoMerge, [mergeId])
  expect(await mergedInto()).toEqual([])
  expect(await merge()).toHaveLength(1)
})
