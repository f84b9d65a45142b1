import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { charKey, lineCharsOf } from '@fendles/core/tasks/checklists/lineChars'
import { afterAll, beforeAll, expect, test } from 'vitest'
import * as Y from 'yjs'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { readBoxesByChar } from './readBoxesByChar'

const TEXT = '- [ ] Milk\n- [x] Milk'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

const addDocument = (noteId: string, state: Uint8Array) =>
  db.execute(Sql`INSERT INTO note_text_docs (item_id, state) VALUES (?, ?)`, [noteId, state])

const addDownload = (noteId: string, state: string) =>
  db.execute(Sql`INSERT INTO note_doc_downloads (id, note_id, state) VALUES (?1, ?1, ?2)`, [
    noteId,
    state,
  ])

test('tells equal lines apart by the ids of their characters', async () => {
  const document = new Y.Doc()
  const body = document.getText('body')
  body.insert(0, TEXT.slice(0, 12))
  const stored = Y.encodeStateAsUpdate(document)
  const storedVector = Y.encodeStateVector(document)
  body.insert(12, TEXT.slice(12))
  const typedSince = Y.encodeStateAsUpdate(document, storedVector)
  const second = lineCharsOf(body).idAt(TEXT.lastIndexOf('['))

  const opened = newId()
  await addDocument(opened, stored)
  // An unreadable download is ignored.
  await addDownload(opened, 'AQID')
  await db.execute(
    Sql`INSERT INTO note_text_updates (id, item_id, update_bytes, created_at) VALUES (?, ?, ?, '')`,
    [newId(), opened, typedSince],
  )
  const downloaded = newId()
  await addDownload(downloaded, Buffer.from(Y.encodeStateAsUpdate(document)).toString('base64'))
  for (const noteId of [opened, downloaded]) {
    const boxes = await readBoxesByChar(db, noteId, TEXT)
    expect(second && boxes?.get(charKey(second))).toBe(TEXT.lastIndexOf('x'))
  }
})

test('returns null if the note’s document is missing or unreadable', async () => {
  const noteId = newId()
  expect(await readBoxesByChar(db, noteId, TEXT)).toBeNull()
  await addDocument(noteId, Uint8Array.of(1, 2, 3))
  expect(await readBoxesByChar(db, noteId, TEXT)).toBeNull()
})
