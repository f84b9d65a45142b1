import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { expect, test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { addRows, noteRow } from '../../database/testRows'
import { refused_writes } from '../../schema/deviceTables'
import { deleteNotes } from '../../writes/notes/deleteNotes'
import { makeNote } from '../../writes/notes/makeNote'
import { requestNoteFiling } from '../../writes/notes/requestNoteFiling'
import { runWrite } from '../../writes/runWrite'
import { readOnce } from '../makeRead'
import { pendingNotesRead } from './pendingNotes'

const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

test('lists unsent and refused new notes, and notes from the last 3 minutes that the server hasn’t filed', async () => {
  const db = await openTestLibrary()
  const save = (content: string) => runWrite(db, makeNote, [{ content }], { userId: TEST_USER })
  const [written, refused, deleted] = [await save('a'), await save('b'), await save('c')]
  await runWrite(db, deleteNotes, [[deleted.id]])
  const refiled = newId()
  const refusal = { op: 'upsert', entity: 'item', reason: 'refused' }
  await addRows(db, refused_writes, [
    { ...refusal, op_id: '1', entity_id: refused.id, payload: { content: 'b' } },
    { ...refusal, op_id: '2', entity_id: 'edited', payload: { content: 'b', contentBase: 'a' } },
  ])
  const filed = { classification_status: 'classified' }
  await addRows(db, notes, [
    noteRow({ id: 'sent', created_at: ago(1), classification_status: 'processing' }),
    noteRow({ id: 'filed', created_at: ago(1), ...filed }),
    // Only a change to this note was refused.
    noteRow({ id: 'edited', created_at: ago(1), ...filed }),
    noteRow({ id: 'old', created_at: ago(4), classification_status: 'pending' }),
    noteRow({ id: refiled, created_at: ago(1), classification_status: 'failed' }),
  ])
  await runWrite(db, requestNoteFiling, [{ noteId: refiled }], { userId: TEST_USER })
  const found = new Map<string, string>()
  for (const { noteId, at } of await readOnce(db, pendingNotesRead())) {
    if (!found.has(noteId)) found.set(noteId, at)
  }
  expect(Object.fromEntries(found)).toEqual({
    [refused.id]: 'refused',
    [written.id]: 'queue',
    [refiled]: 'queue',
    sent: 'server',
  })
  await db.close()
})
