import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { makeNote } from '../notes/makeNote'
import { runWrite, type Write } from '../runWrite'
import { changeNoteText, saveNoteTitle } from './changeNoteText'
import { documentOf, readStoredDocument, textsOf } from './storedDocument'

let db: TestLibrary
let id: NoteId

beforeEach(async () => {
  db = await openTestLibrary()
  id = (await write(makeNote, { content: 'Milk\nBread', title: 'Shop' })).id
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

/** Simulates an upload in which the server accepted everything. */
const emptyQueue = () => db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)

async function queued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => op.payload)
}

async function stored(noteId = id) {
  const { confirmed, updates } = await readStoredDocument(db, noteId)
  return textsOf(documentOf([...confirmed, ...updates.map(({ bytes }) => bytes)]))
}

const row = () => db.get(Sql`SELECT title, content FROM items WHERE id = ?`, [id])

test('saves new text and titles in the note’s document, without queueing an operation', async () => {
  await emptyQueue()
  await write(changeNoteText, { noteId: id, content: 'Oat Milk\nBread' })
  await write(changeNoteText, { noteId: id, content: 'Milk\nBread\nTea', base: 'Milk\nBread' })
  const merged = 'Oat Milk\nBread\nTea'
  await write(saveNoteTitle, { noteId: id, title: 'Shopping' })
  expect(await stored()).toEqual({ title: 'Shopping', body: merged })
  expect(await row()).toEqual({ title: 'Shopping', content: merged })
  await write(saveNoteTitle, { noteId: id, title: null })
  expect(await row()).toEqual({ title: null, content: merged })
  expect(await queued()).toEqual([])
})

test.each([
  [
    'the note has newer text than its document',
    () => runWrite(db, (ctx) => ctx.bulk(() => ctx.update(notes, id, { content: 'Tea' })), []),
    { base: 'Tea' },
    { contentBase: 'Tea' },
  ],
  [
    'this device doesn’t have the document',
    () => db.execute(Sql`DELETE FROM note_text_docs`),
    {},
    { contentBase: 'Milk\nBread' },
  ],
])('sends the text as an operation when %s', async (_case, prepare, given, payload) => {
  await emptyQueue()
  await prepare()
  await write(changeNoteText, { noteId: id, content: 'Rice', ...given })
  expect(await queued()).toEqual([{ content: 'Rice', ...payload }])
  expect(await row()).toMatchObject({ content: 'Rice' })
  expect(await db.getAll(Sql`SELECT id FROM note_text_updates`)).toEqual([])

  // The document doesn't have these changes yet, so later ones are sent as operations too.
  await write(saveNoteTitle, { noteId: id, title: 'Later' })
  expect(await queued()).toHaveLength(2)
})

test('sends new text for a note that isn’t on this device', async () => {
  await emptyQueue()
  await write(changeNoteText, { noteId: newId(), content: 'Rice', base: 'Tea' })
  expect(await queued()).toEqual([{ content: 'Rice', contentBase: 'Tea' }])
})
