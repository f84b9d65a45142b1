import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { noteRow } from '../database/testRows'
import { startTestSyncServer, type TestSyncServer } from '../database/testSyncServer'
import { forgetErasedNotes } from './forgetErasedNotes'

let db: TestLibrary
let server: TestSyncServer

beforeEach(async () => {
  server = await startTestSyncServer()
  db = await openTestLibrary()
})

afterEach(async () => {
  await db.close()
  await server.stop()
})

test('removes the texts and activity of notes that the server has erased, but only after the first download', async () => {
  const longAgo = '2020-01-01T10:00:00.000000Z'
  const justNow = new Date().toISOString()
  await addText('kept', longAgo)
  await addText('erased', longAgo)
  await addText('new', justNow)
  await addText('unsent', longAgo)
  await db.execute(Sql`INSERT INTO note_text_updates (id, item_id, update_bytes, created_at)
    VALUES ('1', 'unsent', x'00', '2020')`)
  await forgetErasedNotes(db)
  expect(await storedTexts()).toEqual(['erased', 'kept', 'new', 'unsent'])

  const asStored = { status: 'open', due_all_day: 0, classification_is_guess: 0 }
  const kept = noteRow({ id: 'kept', classification_status: 'pending' })
  server.put('items', { ...kept, ...asStored, id: 'kept' })
  void db.powersync.connect(server.connector())
  await db.powersync.waitForFirstSync()
  await forgetErasedNotes(db)
  // Recent notes can't have been erased yet, and unsent text is always kept.
  expect(await storedTexts()).toEqual(['kept', 'new', 'unsent'])
  expect(await db.getAll(Sql`SELECT item_id FROM activity_log ORDER BY item_id`)).toEqual([
    { item_id: 'kept' },
    { item_id: 'new' },
  ])
})

async function addText(noteId: string, time: string): Promise<void> {
  await db.execute(
    Sql`INSERT INTO note_text_docs (item_id, state, updated_at) VALUES (?, x'00', ?)`,
    [noteId, time],
  )
  await db.execute(
    Sql`INSERT INTO activity_log (id, kind, label, item_id, created_at) VALUES (?1, 'captured', ?1, ?1, ?2)`,
    [noteId, time],
  )
}

async function storedTexts(): Promise<string[]> {
  const rows = await db.getAll<{ id: string }>(
    Sql`SELECT item_id AS id FROM note_text_docs ORDER BY item_id`,
  )
  return rows.map(({ id }) => id)
}
