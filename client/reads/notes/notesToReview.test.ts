import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeLibraryFact } from '../../database/libraryFactTable'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, GONE, noteRow, waitingFileRow } from '../../database/testRows'
import { files_to_send, note_text_updates, refused_writes } from '../../schema/deviceTables'
import { REFUSED_TEXT_PREFIX } from '../../schema/stuckText'
import { readOnce } from '../makeRead'
import { notesToReviewRead } from './notesToReview'

let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

test('lists notes with text or files that the server refused, except deleted notes and those it refused as a whole', async () => {
  await addRows(db, notes, [
    noteRow({ id: 'trip', title: 'Trip' }),
    noteRow({ id: 'cellar', content: 'Cellar plan' }),
    noteRow({ id: 'deleted', ...GONE }),
    noteRow({ id: 'not created' }),
    noteRow({ id: 'fine' }),
  ])
  await addRows(db, shared_note_copies, [{ id: idFrom('theirs'), title: 'Theirs' }])
  const failed = { state: 'failed' }
  await addRows(db, files_to_send, [
    waitingFileRow({ id: '1', item_id: 'trip', ...failed }),
    waitingFileRow({ id: '2', item_id: 'trip', ...failed }),
    waitingFileRow({ id: '3', item_id: 'deleted', ...failed }),
    waitingFileRow({ id: '4', item_id: 'not created', ...failed }),
    waitingFileRow({ id: '5', item_id: 'fine' }),
    waitingFileRow({ id: '6', item_id: 'theirs', ...failed }),
  ])
  const update = (item_id: string) => ({
    id: newId(),
    item_id: idFrom<NoteId>(item_id),
    update_bytes: new Uint8Array([1]),
    created_at: '2026',
  })
  const [refused, ...others] = [update('cellar'), update('trip'), update('not created')]
  await addRows(db, note_text_updates, [refused, ...others])
  await db.writeTransaction((tx) =>
    writeLibraryFact(tx, `${REFUSED_TEXT_PREFIX}cellar`, refused.id),
  )
  const newNote = { op_id: 'o', entity: 'item', entity_id: 'not created', op: 'upsert' }
  await addRows(db, refused_writes, [{ ...newNote, payload: { content: 'Soup' } }])

  expect(await readOnce(db, notesToReviewRead())).toMatchObject([
    { noteId: 'trip', title: 'Trip', isTextRefused: 0, failedFiles: 2 },
    { noteId: 'theirs', title: 'Theirs', isTextRefused: 0, failedFiles: 1 },
    { noteId: 'cellar', content: 'Cellar plan', isTextRefused: 1, failedFiles: 0 },
  ])
})
