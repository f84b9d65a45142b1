import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { readQueue } from '../../upload/readQueue'
import { changeNoteText } from '../note-document/changeNoteText'
import { runWrite } from '../runWrite'
import { deleteNotes, restoreNotes } from './deleteNotes'
import { makeNote } from './makeNote'
import { settleNoteRestore } from './remakeNote'

test('a restored note that the server no longer has is created again, with its subnotes', async () => {
  const db = await openTestLibrary()
  const options = { userId: TEST_USER }
  const { id } = await runWrite(db, makeNote, [{ title: 'Trip', content: '- [ ] Tent' }], options)
  const part = { title: 'Route', content: 'By train', parentNoteId: id }
  const { id: noteId } = await runWrite(db, makeNote, [part], options)
  await runWrite(db, changeNoteText, [{ noteId, content: '' }], options)
  await runWrite(db, deleteNotes, [[id]], options)
  await runWrite(db, restoreNotes, [[id]], options)

  const { ops = [] } = (await readQueue(db, '')) ?? {}
  const restore = ops.at(-1)?.op
  if (!restore) throw new Error('Nothing was queued.')
  const refusal = { reason: 'server_refused', code: 'not_found' } as const
  await db.writeTransaction(async (tx) => settleNoteRestore.refused?.(tx, restore, refusal))
  const made = ((await readQueue(db, ''))?.ops ?? []).slice(ops.length).map(({ op }) => op)
  const trip = made.find(({ payload }) => 'title' in payload)
  expect(trip).toMatchObject({ entity: 'item', payload: { title: 'Trip', content: '- [ ] Tent' } })
  expect(trip?.entityId).not.toBe(id)
  const parts = await db.getAll(Sql`SELECT title FROM items WHERE parent_item_id = ?`, [
    trip?.entityId ?? idFrom(''),
  ])
  expect(parts).toEqual([{ title: 'Route' }])
  await db.close()
})
