import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { createUploader } from '../upload/createUploader'
import { textBeforeItsTasks } from '../writes/checklists/editHolds'
import { changeNoteText } from '../writes/note-document/changeNoteText'
import { readNoteSyncState } from '../writes/note-document/noteSyncState'
import { documentOf, readStoredDocument, textsOf } from '../writes/note-document/storedDocument'
import { deleteNotes } from '../writes/notes/deleteNotes'
import { makeNote } from '../writes/notes/makeNote'
import { requestNoteFiling } from '../writes/notes/requestNoteFiling'
import { setNoteFendles } from '../writes/notes/setNoteFendles'
import { updateQueuedMoves } from '../writes/notes/updateQueuedMoves'
import { runWrite, type Write } from '../writes/runWrite'
import { attachUnsentText } from './attachUnsentText'

let db: TestLibrary
const trip = newId()

beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function send(): Promise<OutboxOp[]> {
  const sent: OutboxOp[] = []
  const uploader = createUploader({
    db,
    holdRules: [textBeforeItsTasks],
    settleSteps: [updateQueuedMoves, attachUnsentText],
    api: {
      async push(ops) {
        sent.push(...ops)
        return ops.map(({ opId }) => ({ opId, result: 'applied' as const }))
      },
    },
  })
  await uploader.uploadMain().catch(() => {})
  return sent
}

/** The notes' texts on the server after it has received the operation's text. */
async function textWith({ words = [], lastWords = [] }: OutboxOp): Promise<string[]> {
  const texts: string[] = []
  for (const { noteId, update } of [...words, ...lastWords]) {
    const { confirmed } = await readStoredDocument(db, noteId)
    texts.push(textsOf(documentOf([...confirmed, bytesOfBase64(update)])).body)
  }
  return texts
}

test('a note’s new text is sent with the request to choose its fendle, or with its move to another fendle', async () => {
  const { id: noteId } = await write(makeNote, { content: 'Tuesday' })
  await send()
  await write(changeNoteText, { noteId, content: 'Tuesday, sourdough' })
  await write(requestNoteFiling, { noteId })
  expect(await Promise.all((await send()).map(textWith))).toEqual([['Tuesday, sourdough']])

  await write(requestNoteFiling, { noteId })
  await write(setNoteFendles, { noteId, fendles: [trip] })
  expect(await Promise.all((await send()).map(textWith))).toEqual([[], ['Tuesday, sourdough']])
})

test('a note’s new text is sent with its deletion, but damaged text doesn’t hold the deletion up', async () => {
  const { id: noteId } = await write(makeNote, { content: 'Tea' })
  const { id: damaged } = await write(makeNote, { content: 'Milk' })
  await send()
  for (const id of [noteId, damaged]) await write(changeNoteText, { noteId: id, content: 'Jam' })
  await db.execute(Sql`UPDATE note_text_updates SET update_bytes = x'07' WHERE item_id = ?`, [
    damaged,
  ])
  await write(deleteNotes, [noteId, damaged])
  expect(await Promise.all((await send()).map(textWith))).toEqual([['Jam'], []])
})

test('a note’s move is sent even if hundreds of its new tasks can’t be sent yet', async () => {
  const { id: noteId } = await write(makeNote, { content: 'List' })
  await send()
  const lines = Array.from({ length: 200 }, (_, number) => `- [ ] Thing ${number}`)
  await write(changeNoteText, { noteId, content: ['List', ...lines].join('\n') })
  await write(setNoteFendles, { noteId, fendles: [trip] })
  expect(await readNoteSyncState(db, noteId)).toMatchObject({ isQueued: true })
  // A "correction" moves the note.
  expect((await send()).map(({ entity }) => entity)).toEqual(['correction'])
  expect(await readNoteSyncState(db, noteId)).toMatchObject({ isQueued: false })
  // As if the server had confirmed the text.
  await db.execute(Sql`DELETE FROM note_text_updates`)
  expect((await send()).length).toBeGreaterThanOrEqual(400)
})
