import { shared_note_access, shared_note_details } from '@fendles/core/schema/sharingTables'
import type { SharedOriginal } from '@fendles/core/wire/sharedNoteDetails'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows } from '../../database/testRows'
import { fileRead, isInNote, noteFilesRead } from '../files/noteFiles'
import { noteRecordingsRead } from '../files/noteRecordings'
import { readOnce } from '../makeRead'
import { MARTA, note } from './testShares'

const original: SharedOriginal = {
  id: 'lake',
  byteVersion: 'a1',
  contentUrl: '/lake',
  filename: 'lake.jpg',
  mime: 'image/jpeg',
  byteSize: 9,
  width: 4,
  height: 3,
  durationMs: null,
}

test('reads files of someone else’s note like the person’s own, while the note is shared', async () => {
  const db = await openTestLibrary()
  const id = note('trip')
  const row = { id, owner_id: MARTA, access_revision: 1 }
  const stillUploading = { ...original, byteVersion: null, contentUrl: null, byteSize: null }
  const recordings = [
    { ...original, id: 'song', mime: 'audio/wav', durationMs: 9000 },
    { ...stillUploading, id: 'talk', mime: 'audio/wav' },
  ]
  const removedFromText = { ...original, id: 'gone', inline: true }
  const attachments = [
    original,
    removedFromText,
    { ...stillUploading, id: 'sunset' },
    { ...original, id: 'map', mime: 'application/pdf' },
  ]
  await addRows(db, shared_note_details, [{ ...row, details: { attachments, recordings } }])
  expect(await readOnce(db, noteFilesRead(id))).toEqual([])

  await addRows(db, shared_note_access, [{ ...row, note_id: id }])
  const files = await readOnce(db, noteFilesRead(id))
  expect(files.filter(isInNote)).toMatchObject([
    { id: 'lake', noteId: id, kind: 'image', name: 'lake.jpg', width: 4, isTheirs: 1, isInText: 0 },
    { id: 'map', kind: 'pdf' },
  ])
  const [map] = await readOnce(db, fileRead('map'))
  expect(map).toMatchObject({ noteId: id, kind: 'pdf' })
  expect(await readOnce(db, noteRecordingsRead(id))).toMatchObject([
    { id: 'song', durationMs: 9000, upload: null },
  ])
  await db.close()
})
