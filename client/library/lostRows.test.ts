import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { tablesToGiveBack } from '@fendles/core/schema/tablesToGiveBack'
import { expect, onTestFinished, test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../database/testLibrary'
import { addRows } from '../database/testRows'
import { refused_writes } from '../schema/deviceTables'
import { MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { changeNoteText } from '../writes/note-document/changeNoteText'
import { makeNote } from '../writes/notes/makeNote'
import { runWrite } from '../writes/runWrite'
import { lostRowsSql, readLostRows } from './lostRows'

test('gives back text that isn’t in the note’s document yet, without changes that are still waiting', async () => {
  const db = await openTestLibrary()
  onTestFinished(() => db.close())
  const person = { userId: TEST_USER }
  const { id: noteId } = await runWrite(db, makeNote, [{ content: 'Milk' }], person)
  const acceptAll = () => db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  await acceptAll()
  async function givenText() {
    const tables = tablesToGiveBack.filter(({ name }) => name === notes.name)
    const rows = await db.readTransaction((tx) =>
      Promise.all(tables.map((table) => readLostRows(tx, table, { ids: [noteId] }))),
    )
    return rows.flat()[0]?.data.content
  }
  // The device has received the text of another one, but not its document.
  await db.execute(Sql`UPDATE items SET content = 'Milk, eggs', updated_at = '2999' WHERE id = ?`, [
    noteId,
  ])
  await acceptAll()
  expect(await givenText()).toBe('Milk, eggs')

  await runWrite(db, changeNoteText, [{ noteId, content: 'Milk, eggs, tea' }], person)
  expect(await givenText()).toBe('Milk, eggs')
  await acceptAll()
  expect(await givenText()).toBe('Milk, eggs, tea')
})

test('gives back notes with refused changes, except those that the server refused to create', async () => {
  const db = await openTestLibrary()
  onTestFinished(() => db.close())
  const make = (content: string) =>
    runWrite(db, makeNote, [{ content }], { userId: TEST_USER }).then(({ id }) => id)
  const [moved, created] = [await make('Not moved'), await make('Not created')]
  await addRows(db, refused_writes, [
    { op_id: 'move', entity: 'item_category', entity_id: moved, op: 'upsert', payload: '{}' },
    {
      op_id: 'create',
      entity: 'item',
      entity_id: created,
      op: 'upsert',
      payload: '{"content":""}',
    },
  ])
  const tables = tablesToGiveBack.filter(({ name }) => name === notes.name)
  const lost = await Promise.all(tables.map((table) => db.getAll(lostRowsSql(table), [0])))
  expect(lost).toEqual([[{ id: moved }]])
})
