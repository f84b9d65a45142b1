import { readFile, truncate } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { isInNote, noteFilesRead } from '@fendles/client/reads/files/noteFiles'
import { readOnce } from '@fendles/client/reads/makeRead'
import { addFile } from '@fendles/client/writes/files/addFile'
import { addSound } from '@fendles/client/writes/files/addSound'
import { deleteFile } from '@fendles/client/writes/files/deleteFile'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { fileLink } from '@fendles/core/files/fileLinks'
import { attachmentPath, soundPath } from '@fendles/core/files/filePaths'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { paths } from '@fendles/core/wire/paths'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer, type TestPerson, type TestServer } from '../testServer'
import { filePath } from './filePaths'

const BYTES = new TextEncoder().encode('the bytes of a picture')

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
})
afterEach(async () => {
  await phone.close()
  await tablet.close()
  await server.stop()
})

test('shows a new note’s photo immediately, and then on every device', async () => {
  const { noteId, id } = await noteWithPhoto()
  const [waiting] = await filesOf(phone, noteId)
  expect(waiting).toMatchObject({ id, name: 'Lake', upload: 'waiting', problem: null })

  phone.connect()
  tablet.connect()
  await expect.poll(() => filesOf(tablet, noteId)).toEqual([{ ...waiting, upload: null }])
  await expect.poll(() => filesOf(phone, noteId)).toEqual([{ ...waiting, upload: null }])
  expect(await storedBytes({ id, belongsTo: 'attachment' })).toEqual(Buffer.from(BYTES))
  // The file opens offline on the device that added it.
  expect(await phone.files.size(attachmentPath({ id, mime: 'image/png' }))).toBe(BYTES.length)
})

test('uploads a recording’s audio, and keeps it on the phone', async () => {
  const id = newId()
  await phone.files.write(soundPath(id), BYTES)
  await phone.write(async (ctx) => {
    const { id: noteId } = await makeNote(ctx, { content: ' ' })
    const times = { created_at: ctx.now, updated_at: ctx.now }
    await ctx.insert(recordings, { id, item_id: noteId, recorded_at: ctx.now, ...times })
    const payload = {
      itemId: noteId,
      recordedAt: ctx.now,
      durationMs: 1000,
      peaks: null,
      liveWords: 'none',
      liveWordsEndMs: null,
      noteIsDraft: false,
    } as const
    await ctx.queue({ entity: 'recording', entityId: id, op: 'upsert', payload })
    await addSound(ctx, { recordingId: id, noteId, byteSize: BYTES.length })
  })
  phone.connect()
  const rows = accountRows(server.context.db, anna.userId)
  await expect.poll(() => rows.find(recordings, id)?.audio_uploaded).toBe(1)
  await expect.poll(() => phone.db.getAll(Sql`SELECT id FROM files_to_send`)).toEqual([])
  expect(await storedBytes({ id, belongsTo: 'recording' })).toEqual(Buffer.from(BYTES))
  expect(await phone.files.size(soundPath(id))).toBe(BYTES.length)
})

test('a note deleted while a photo was being added stays deleted, and is later restored with the photo', async () => {
  const { noteId, id } = await noteWithPhoto()
  await phone.write(deleteNotes, [noteId])
  // This photo was still being copied when the note was deleted.
  const late = await addPhoto(noteId)
  phone.connect()
  await expect.poll(() => phone.db.getAll(Sql`SELECT id FROM files_to_send`)).toEqual([])
  const rows = accountRows(server.context.db, anna.userId)
  expect(rows.find(notes, noteId)?.deleted_at).not.toBeNull()
  await phone.write(restoreNotes, [noteId])
  tablet.connect()
  await expect.poll(() => filesOf(tablet, noteId)).toMatchObject([{ id }, { id: late }])
})

test('exports a note without waiting for a file that was deleted during its upload', async () => {
  const { noteId, id } = await noteWithPhoto()
  phone.connect()
  await expect.poll(() => phone.db.getAll(Sql`SELECT id FROM files_to_send`)).toEqual([])
  await phone.disconnect()
  const photo = { kind: 'image', mime: 'image/png', byteSize: 9, inline: false }
  const cutOff = { ...photo, id: newId(), addedAt: new Date().toISOString() }
  await anna.ask(paths.files.upload(noteId), { method: 'POST', body: cutOff })
  expect((await anna.ask(paths.note.export(noteId))).status).toBe(503)

  await phone.write(deleteFile, cutOff.id)
  await phone.write(deleteFile, id)
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  expect((await anna.ask(paths.note.export(noteId))).status).toBe(200)
  expect((await filesOf(phone, noteId)).filter(isInNote)).toEqual([])
})

test('refuses an upload if the file is deleted before the upload ends', async () => {
  const { noteId } = await noteWithPhoto()
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  const photo = { id: newId(), kind: 'image', mime: 'image/png', byteSize: 2, inline: false }
  const body = { ...photo, addedAt: new Date().toISOString() }
  const announced = await anna.ask(paths.files.upload(noteId), { method: 'POST', body })
  const { uploadUrl } = createAttachmentUploadResponseSchema.parse(await announced.json())
  const bytes = new TransformStream<Uint8Array, Uint8Array>()
  const writer = bytes.writable.getWriter()
  const upload = { method: 'PUT', body: bytes.readable, duplex: 'half' }
  const sent = fetch(uploadUrl ?? '', upload)
  await writer.write(Uint8Array.of(1))
  await phone.write(deleteFile, photo.id)
  await expect.poll(phone.unsent).toEqual([])
  await writer.write(Uint8Array.of(2))
  await writer.close()
  expect((await sent).ok).toBe(false)
})

test('a photo added offline restores its note if another device had already deleted the note', async () => {
  const { noteId } = await noteWithPhoto()
  phone.connect()
  tablet.connect()
  await expect.poll(() => filesOf(tablet, noteId)).toHaveLength(1)
  await phone.disconnect()
  await tablet.write(deleteNotes, [noteId])
  const rows = accountRows(server.context.db, anna.userId)
  const isDeleted = () => rows.find(notes, noteId)?.deleted_at !== null
  await expect.poll(isDeleted).toBe(true)

  await addPhoto(noteId)
  phone.connect()
  await expect.poll(isDeleted).toBe(false)
  await expect.poll(() => filesOf(tablet, noteId)).toHaveLength(2)
})

test('moves a file with its note when notes are merged and separated', async () => {
  const { noteId } = await noteWithPhoto()
  phone.connect()
  await expect.poll(() => filesOf(phone, noteId)).toMatchObject([{ upload: null }])
  await phone.disconnect()

  const late = await addPhoto(noteId)
  const suggestion = await mergeIntoNewNote(noteId)
  phone.connect()
  await expect
    .poll(async () => (await filesOf(phone, suggestion.primary_item_id)).map(({ id }) => id))
    .toContain(late)
  await decideMerge(suggestion.id, 'pending')
  await expect.poll(() => filesOf(phone, noteId)).toHaveLength(2)
})

test('uploads a video of 500 MB without holding all of it in memory', {
  timeout: 600_000,
}, async () => {
  const MB = 1024 ** 2
  const { id: noteId } = await phone.write(makeNote, { content: 'Lake' })
  const video = { id: newId(), kind: 'video', mime: 'video/mp4', inline: false } as const
  const path = attachmentPath(video)
  await phone.files.write(path, BYTES)
  await truncate(fileURLToPath((await phone.files.addressOf(path)) ?? ''), 500 * MB)
  await phone.write(addFile, { ...video, noteId, name: null, byteSize: 500 * MB })

  const before = process.memoryUsage().arrayBuffers
  let most = 0
  const watching = setInterval(() => {
    most = Math.max(most, process.memoryUsage().arrayBuffers - before)
  }, 10)
  phone.connect()
  const isStored = async () => (await filesOf(phone, noteId))[0]?.upload === null
  await expect.poll(isStored, { timeout: 500_000 }).toBe(true)
  clearInterval(watching)
  expect(most / MB).toBeLessThan(250)
})

async function noteWithPhoto() {
  const id = newId()
  const { id: noteId } = await phone.write(makeNote, { content: `Lake\n![](${fileLink(id)})` })
  return { noteId, id: await addPhoto(noteId, { id, inline: true }) }
}

async function addPhoto(
  noteId: NoteId,
  announced = { id: newId(), inline: false },
): Promise<string> {
  const photo = { ...announced, kind: 'image', mime: 'image/png' } as const
  await phone.files.write(attachmentPath(photo), BYTES)
  await phone.write(addFile, { ...photo, noteId, name: 'Lake', byteSize: BYTES.length, width: 4 })
  return photo.id
}

/** Another device merges the note into a new one. */
async function mergeIntoNewNote(candidate_item_id: NoteId) {
  const rows = accountRows(server.context.db, anna.userId)
  const { id: primary_item_id } = await tablet.write(makeNote, { content: 'All lakes' })
  const suggestion = { id: newId(), primary_item_id, candidate_item_id }
  tablet.connect()
  await expect.poll(tablet.unsent).toEqual([])
  const now = new Date().toISOString()
  const times = { created_at: now, updated_at: now }
  rows.insert(merge_suggestions, { ...suggestion, status: 'pending', ...times })
  await decideMerge(suggestion.id, 'accepted')
  await expect.poll(() => rows.find(merge_suggestions, suggestion.id)?.status).toBe('accepted')
  return suggestion
}

async function decideMerge(entityId: string, status: 'accepted' | 'pending') {
  await tablet.write((ctx) =>
    ctx.queue({ entity: 'merge_decision', entityId, op: 'upsert', payload: { status } }),
  )
}

const filesOf = ({ db }: TestDevice, noteId: NoteId) => readOnce(db, noteFilesRead(noteId))

function storedBytes(file: Parameters<typeof filePath>[2]): Promise<Buffer> {
  return readFile(filePath(server.context.settings.dataFolder, anna.userId, file))
}
