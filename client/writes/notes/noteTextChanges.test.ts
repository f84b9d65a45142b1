import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { note_text_changes } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, rowTimes } from '../../database/testRows'
import { readOnce } from '../../reads/makeRead'
import { noteTextChangesRead } from '../../reads/notes/noteTextChanges'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { changeNoteText } from '../note-document/changeNoteText'
import { runWrite, type Write } from '../runWrite'
import { makeNote } from './makeNote'
import { undoNoteTextChange } from './noteTextChanges'

const id = newId()
const before = 'https://a.example'
const after = '[Soup](https://a.example)'
let db: TestLibrary
let noteId: NoteId

beforeEach(async () => {
  db = await openTestLibrary()
  noteId = (await write(makeNote, { content: after })).id
  const change = { id, item_id: noteId, kind: 'link_named' }
  const texts = { before_content: before, after_content: after }
  await addRows(db, note_text_changes, [{ ...change, ...texts, ...rowTimes }])
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

const readChanges = () => readOnce(db, noteTextChangesRead(noteId))

test('undoes a change by the server, even if white space has changed since', async () => {
  const content = after.replace('[', '\n\n [')
  await write(changeNoteText, { noteId, content })
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  expect(await readChanges()).toEqual([{ id, kind: 'link_named', before, after, content }])
  await write(undoNoteTextChange, { id, noteId, before, after })
  expect(await db.get(Sql`SELECT content FROM items`)).toEqual({ content: before })
  expect(await readChanges()).toEqual([])
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  const payload = { dismissedAt: expect.any(String) }
  expect(ops.map(({ op }) => op)).toMatchObject([{ entity: 'note_text_change', payload }])
})

test('undoing a change fails if the note has been edited since, and the change stays listed', async () => {
  await write(changeNoteText, { noteId, content: `${after} for Anna` })
  const undoing = write(undoNoteTextChange, { id, noteId, before, after })
  await expect(undoing).rejects.toThrow('This has changed since.')
  expect(await readChanges()).toHaveLength(1)
})
