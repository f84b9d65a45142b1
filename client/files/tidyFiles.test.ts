import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  archivePath,
  attachmentPath,
  pagePicturePaths,
  pageTextPath,
  soundPath,
} from '@fendles/core/files/filePaths'
import { newId } from '@fendles/core/ids/recordId'
import { wavHeader } from '@fendles/core/recordings/wavFile'
import { notes } from '@fendles/core/schema/notes'
import { attachments, note_sources, recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { addRows, noteRow, rowTimes, thingRow, waitingFileRow } from '../database/testRows'
import type { LibraryClient } from '../library/libraryClient'
import { openTestClient } from '../library/testClient'
import { openNoteDraft } from '../note-text/noteDraft'
import { files_to_send } from '../schema/deviceTables'
import { saveCapture } from '../writes/notes/saveCapture'
import {
  NOTHING_CHOSEN,
  readUnfinishedNote,
  writeUnfinishedNote,
} from '../writes/notes/unfinishedNote'
import { beginRecording } from '../writes/recordings/recordingDrafts'
import type { LibraryFiles } from './libraryFiles'
import { recoverRecordings } from './recoverRecordings'
import { sweepFiles } from './sweepFiles'
import { testFiles } from './testFiles'

/** Silent at first, then loud. */
const SECOND_OF_SOUND = new Uint8Array(32_000).fill(64, 16_000)
const recordedAt = '2026-05-01T10:00:00.000000Z'

let folder: string
let client: LibraryClient
/** Writes files as if an earlier run of the app had created them. */
let earlier: LibraryFiles

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-files-'))
  client = await openTestClient({ folder })
  earlier = testFiles(folder)
})
afterEach(async () => {
  await client.close()
  await rm(folder, { recursive: true })
})

const photo = (id: string) => attachmentPath({ id, mime: 'image/jpeg' })

test('removes files that nothing refers to, but none created since the app started', async () => {
  const { db, files } = client
  await addRows(db, files_to_send, [
    waitingFileRow({ id: 'waiting', item_id: 'n' }),
    waitingFileRow({ id: 'refused', item_id: 'n', belongs_to: 'recording', mime: 'audio/wav' }),
  ])
  await addRows(db, attachments, [{ id: 'stored', item_id: 'n', mime: 'image/jpeg' }])
  await addRows(db, recordings, [
    { id: 'spoken', item_id: 'n', ...rowTimes },
    { id: 'deleted', item_id: 'n', ...rowTimes, deleted_at: recordedAt },
  ])
  const [article, gone] = [newId(), newId()]
  const link = { source_url: 'https://a.example' }
  await addRows(db, notes, [
    noteRow({ id: article, ...link }),
    noteRow({ id: gone, ...link, deleted_at: recordedAt }),
  ])
  await addRows(db, note_sources, [{ id: article, item_id: article, ...rowTimes }])
  const draft = JSON.stringify({ files: [{ id: 'picked' }] })
  await db.execute(Sql`INSERT INTO client_state VALUES ('phone-new-note:ordinary', ?)`, [draft])

  const picture = (id: string) => `https://fendles.example/files/pictures/${id}`
  await addRows(db, things, [
    thingRow({
      id: 'book',
      kind: 'book',
      attributes: JSON.stringify({ coverUrl: picture('cover') }),
    }),
  ])
  const staying = [photo('waiting'), photo('stored'), photo('picked')]
  staying.push(soundPath('spoken'), soundPath('refused'))
  staying.push(pageTextPath(article), ...pagePicturePaths(picture('cover')))
  const going = [photo('unnamed'), soundPath('deleted'), soundPath('unnamed'), pageTextPath(gone)]
  going.push(...pagePicturePaths(picture('of a deleted thing')))
  for (const path of [...staying, ...going]) await earlier.write(path, new Uint8Array(1))
  await files.write(photo('just picked'), new Uint8Array(1))

  await sweepFiles(db, files)
  const left = (await files.list()).map(({ path }) => path)
  expect(left.sort()).toEqual([...staying, photo('just picked')].sort())
})

test('keeps the picture of a draft that is saved as a note during the sweep', async () => {
  const [noteId, id] = [newId(), newId()]
  const facts = { kind: 'image', mime: 'image/jpeg', name: null, byteSize: 1 } as const
  const file = { id, ...facts, width: null, height: null, durationSec: null, inline: false }
  const texts = { title: '', body: 'Soup', writtenAt: Date.now() }
  const draft = { noteId, ...texts, recordings: [], choice: NOTHING_CHOSEN }
  await client.write((ctx) => writeUnfinishedNote(ctx, { ...draft, files: [file] }))
  await earlier.write(photo(id), new Uint8Array(1))

  let saving: Promise<unknown> | undefined
  const getAll: typeof client.db.getAll = async (...query) => {
    const rows = await client.db.getAll<never>(...query)
    saving ??= client.write(saveCapture, { noteId, onTasksFailed() {} })
    await saving
    return rows
  }
  await sweepFiles({ ...client.db, getAll }, client.files)
  expect(await client.files.size(photo(id))).toBe(1)
})

test('keeps the newest cached files that fit into 1 GB, and removes the others', async () => {
  const ids = ['old', 'huge', 'new']
  await addRows(
    client.db,
    attachments,
    ids.map((id) => ({ id, item_id: 'n', mime: 'image/jpeg' })),
  )
  const sizes = { old: 0.6, huge: 2, new: 0.6 }
  const removed: string[] = []
  await sweepFiles(client.db, {
    list: async () =>
      Object.entries(sizes).map(([id, gigabytes], changedAt) => ({
        path: photo(id),
        byteSize: gigabytes * 1024 ** 3,
        changedAt,
      })),
    remove: async (path) => void removed.push(path),
  })
  expect(removed).toEqual([photo('huge'), photo('old')])
})

test('keeps an archive of the library for a day', async () => {
  const removed: string[] = []
  const hour = 60 * 60 * 1000
  const ages = { 'today.zip': hour, 'yesterday.zip': 25 * hour }
  await sweepFiles(client.db, {
    list: async () =>
      Object.entries(ages).map(([name, age]) => ({
        path: archivePath('library', name),
        byteSize: 2 * 1024 ** 3,
        changedAt: Date.now() - age,
      })),
    remove: async (path) => void removed.push(path),
  })
  expect(removed).toEqual([archivePath('library', 'yesterday.zip')])
})

test('`keepUnknown` keeps unknown files, but not old archives or cached files beyond the limit', async () => {
  await addRows(client.db, attachments, [{ id: 'huge', item_id: 'n', mime: 'image/jpeg' }])
  const archive = archivePath('library', 'old.zip')
  const removed: string[] = []
  const files = {
    list: async () =>
      [photo('unknown'), photo('huge'), archive].map((path) => ({
        path,
        byteSize: 2 * 1024 ** 3,
        changedAt: 0,
      })),
    remove: async (path: string) => void removed.push(path),
  }
  await sweepFiles(client.db, files, { keepUnknown: true })
  expect(removed).toEqual([photo('huge'), archive])
})

test('adds an interrupted recording to its unsaved note, even while the note is being edited', async () => {
  const draft = await openNoteDraft(client)
  draft.doc.getText('body').insert(0, 'Call Anna')
  await draft.flushLocal()
  const recordingId = newId()
  await client.write(beginRecording, { recordingId, noteId: draft.noteId, recordedAt })
  await earlier.write(soundPath(recordingId), wavHeader())
  await earlier.write(soundPath(recordingId), SECOND_OF_SOUND, 44)
  // The person sees the recording before they decide what to do with the note.
  await recoverRecordings(client)
  expect((await openNoteDraft(client)).getRecordings()).toMatchObject([{ recordingId }])
  draft.doc.getText('body').insert(0, 'Today: ')
  await draft.flushLocal()
  const unfinished = await readUnfinishedNote(client.db)
  expect(unfinished).toMatchObject({ body: 'Today: Call Anna', recordings: [{ recordingId }] })
  expect(await client.db.getAll(Sql`SELECT id FROM items`)).toEqual([])
})

test('saves an interrupted recording in its note, or in a new note if its own was never saved', async () => {
  const { db } = client
  const [talk, ofNote, unsaved, silent, alreadySaved] = [
    newId(),
    newId(),
    newId(),
    newId(),
    newId(),
  ]
  await addRows(db, notes, [noteRow({ id: talk })])
  await addRows(db, recordings, [
    { id: alreadySaved, item_id: talk, duration_ms: 1000, ...rowTimes },
  ])
  for (const recordingId of [ofNote, unsaved, silent, alreadySaved]) {
    const noteId = recordingId === unsaved ? newId() : talk
    await client.write(beginRecording, { recordingId, noteId, recordedAt })
    await earlier.write(soundPath(recordingId), wavHeader())
    if (recordingId !== silent) await earlier.write(soundPath(recordingId), SECOND_OF_SOUND, 44)
  }
  await recoverRecordings(client)
  await recoverRecordings(client)

  const saved = await db.getAll(
    Sql`SELECT r.id, r.item_id = ? AS isInTalk, r.duration_ms, f.byte_size, n.source,
      r.peaks ->> 0 AS firstPeak, r.peaks ->> 255 > 0.9 AS endsLoud
    FROM recordings r JOIN items n ON n.id = r.item_id JOIN files_to_send f ON f.id = r.id
    ORDER BY r.id`,
    [talk],
  )
  const sound = { duration_ms: 1000, byte_size: 32_044 }
  expect(saved).toEqual([
    { id: ofNote, isInTalk: 1, source: 'text', ...sound, firstPeak: 0, endsLoud: 1 },
    { id: unsaved, isInTalk: 0, source: 'voice', ...sound, firstPeak: 0, endsLoud: 1 },
    { id: alreadySaved, isInTalk: 1, source: 'text', ...sound, firstPeak: null, endsLoud: null },
  ])
  await expect.poll(() => client.status.getSnapshot().unsent.unfinishedNotes).toBe(0)
})
