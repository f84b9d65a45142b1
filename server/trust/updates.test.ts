import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openNoteDraft } from '@fendles/client/note-text/noteDraft'
import { databaseFileName } from '@fendles/client/schema/libraryFile'
import { addFile } from '@fendles/client/writes/files/addFile'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { saveCapture } from '@fendles/client/writes/notes/saveCapture'
import { readUnfinishedNote } from '@fendles/client/writes/notes/unfinishedNote'
import { attachmentPath } from '@fendles/core/files/filePaths'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { openMortalDevice } from './testMortalDevice'

/** Use `FENDLES_UPDATES=200` to look for rare faults. */
const UPDATES = Number(process.env.FENDLES_UPDATES ?? 8)

let server: TestServer
let folder: string
let client: LibraryClient | null = null
let device: ReturnType<typeof openMortalDevice>

beforeEach(async () => {
  server = await startTestServer()
  folder = await mkdtemp(join(tmpdir(), 'fendles-updates-'))
  device = openMortalDevice(folder)
})
afterEach(async () => {
  await client?.close()
  await server.stop()
  await rm(folder, { recursive: true })
})

/** Saves a note, a line, a file and a draft. After each, calls `onSaved` with the word in it. */
async function write(client: LibraryClient, onSaved: (word: string) => void): Promise<void> {
  const newWord = (kind: string) => `w${newId()}-${kind}`
  const [made, typed, name, begun] = [
    newWord('made'),
    newWord('typed'),
    newWord('file'),
    newWord('draft'),
  ]
  const { id: noteId } = await client.write(makeNote, { content: made })
  onSaved(made)

  const text = client.openNoteText(noteId)
  await expect.poll(() => text.doc !== null || device.isOver()).toBe(true)
  if (!text.doc) return
  text.doc.getText('body').insert(0, `- [ ] ${typed}\n`)
  await text.flushLocal()
  onSaved(typed)

  const bytes = new TextEncoder().encode(name)
  const file = { id: newId(), mime: 'text/plain' } as const
  await client.files.write(attachmentPath(file), bytes)
  const facts = { kind: 'file', byteSize: bytes.length, inline: false } as const
  await client.write(addFile, { ...file, ...facts, noteId, name })
  onSaved(name)

  const draft = await openNoteDraft(client)
  draft.doc.getText('body').insert(0, `${begun} `)
  await draft.flushLocal()
  onSaved(begun)
  if (Math.random() < 0.5) await saveDraft(client)
}

async function saveDraft(client: LibraryClient): Promise<void> {
  const draft = await readUnfinishedNote(client.db)
  if (!draft) return
  await client.write(saveCapture, { noteId: draft.noteId, onTasksFailed: () => {} })
}

test('loses and duplicates nothing when updates of the app are interrupted', {
  timeout: 60_000 + UPDATES * 20_000,
}, async () => {
  const anna = await server.person('anna')
  const { userId } = anna
  const saved: string[] = []
  // Continues until something was saved. Otherwise there would be nothing to check.
  for (let update = 0; update < UPDATES || saved.length === 0; update += 1) {
    device.endAfter(2 ** (4 + 7 * Math.random()))
    const library = await device.openLibrary(server, anna).catch(() => null)
    await library
      ?.signIn()
      .then(() => write(library, (word) => saved.push(word)))
      .then(() => sleep(500 * Math.random()))
      .catch(() => {})
    device.endAfter(0)
    await library?.close().catch(() => {})
    // Simulates an app update that changes the tables.
    await device.setLibraryAside(userId)
  }

  device.endAfter(Number.POSITIVE_INFINITY)
  const updated = await device.openLibrary(server, anna)
  client = updated
  await updated.signIn()
  await saveDraft(updated)
  await expect.poll(async () => (await updated.flush()).total).toBe(0)
  const libraries = (await readdir(folder)).filter((name) => name.endsWith('.db'))
  expect(libraries).toEqual([databaseFileName(userId)])

  const rows = accountRows(server.context.db, userId)
  const wordsOnServer = () =>
    [
      ...rows.where(notes, Sql`deleted_at IS NULL`).map(({ content }) => content),
      ...rows.where(attachments, Sql`deleted_at IS NULL`).map(({ filename }) => filename),
    ].flatMap((text) => text?.match(/w\S+/g) ?? [])
  expect(saved).not.toEqual([])
  // The server updates its rows a little later than the documents.
  await expect.poll(() => saved.filter((word) => !wordsOnServer().includes(word))).toEqual([])
  const sentWords = wordsOnServer()
  expect(sentWords.filter((word, index) => sentWords.indexOf(word) !== index)).toEqual([])
  const tasks = () =>
    rows.where(things, Sql`deleted_at IS NULL AND name LIKE 'w%'`).map(({ name }) => name)
  const typed = sentWords.filter((word) => word.endsWith('-typed'))
  await expect.poll(() => tasks().sort()).toEqual(typed.sort())

  // Rows that were copied from an older library file are replaced by the server's rows.
  const idsOnServer = rows.where(notes, Sql`deleted_at IS NULL`).map(({ id }) => id)
  const idsOnDevice = async () => {
    const sql = Sql`SELECT id FROM items WHERE deleted_at IS NULL`
    return (await updated.db.getAll<{ id: string }>(sql)).map(({ id }) => id)
  }
  await expect.poll(async () => (await idsOnDevice()).sort()).toEqual(idsOnServer.sort())
})
