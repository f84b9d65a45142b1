import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { addRows, GONE, noteRow } from '../../database/testRows'
import { readQueue } from '../../upload/readQueue'
import { runWrite } from '../runWrite'
import { confirmNoteFendles } from './confirmNoteFendles'
import { NoteMissingError } from './requestNoteFiling'

test('confirms the guessed fendles of a note, on this device and on the server', async () => {
  const db = await openTestLibrary()
  const [id, gone] = [newId(), newId()]
  const guess = { classification_status: 'needs_review', classification_is_guess: true }
  await addRows(db, notes, [
    noteRow({ id, content: 'Plums', ...guess }),
    noteRow({ id: gone, ...GONE }),
  ])
  const confirm = (noteId: NoteId) =>
    runWrite(db, confirmNoteFendles, [noteId], { userId: TEST_USER })
  await confirm(id)
  await expect(confirm(gone)).rejects.toThrow(NoteMissingError)

  const row = await db.get(Sql`SELECT * FROM items WHERE id = ?`, [id])
  expect(row).toMatchObject({
    classification_status: 'corrected',
    classification_is_guess: 0,
  })
  const { ops = [] } = (await readQueue(db, '2026-03-02T10:00:00.000000Z')) ?? {}
  expect(ops.map(({ op }) => [op.entity, op.entityId, op.payload])).toEqual([
    [
      'correction',
      id,
      { itemId: id, itemContent: 'Plums', field: 'confirm', oldValue: null, newValue: null },
    ],
  ])
  await db.close()
})
