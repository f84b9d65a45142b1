import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { noteRow } from '@fendles/client/database/testRows'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { migrateOlderLibrary } from '@fendles/client/library/older/migrateOlderLibrary'
import { testOlderLibrary, writeOlderLibrary } from '@fendles/client/library/older/testOlderLibrary'
import { newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { notes } from '@fendles/core/schema/notes'
import { attachments } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { base64OfBytes } from '@fendles/core/values/base64'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { openMortalDevice } from './testMortalDevice'

/** How often the app is interrupted. Use `FENDLES_CUTS=200` to look for rare faults. */
const CUTS = Number(process.env.FENDLES_CUTS ?? 8)

let server: TestServer
let folder: string
let client: LibraryClient | null = null

beforeEach(async () => {
  server = await startTestServer()
  folder = await mkdtemp(join(tmpdir(), 'fendles-older-'))
})
afterEach(async () => {
  await client?.close()
  await server.stop()
  await rm(folder, { recursive: true })
})

const TIME = '2026-01-01T10:00:00Z'
const times = { created_at: TIME, updated_at: TIME }
const newWord = (kind: string) => `w${newId()}-${kind}`

/** Text that the older version of the app hadn't saved to the note yet when it was closed. */
function typingIn(noteId: string, before: string, after: string) {
  const state = base64OfBytes(initialNoteState({ title: '', body: after }))
  return { key: `phone-editor:${noteId}:base`, value: JSON.stringify({ base: before, state }) }
}

test('copies the library of an older app version without gaps or duplicates, even if the app is interrupted', {
  timeout: 60_000 + CUTS * 20_000,
}, async () => {
  const anna = await server.person('anna')
  const { userId } = anna
  const rows = accountRows(server.context.db, userId)
  const onServer = { id: newId(), content: newWord('server') }
  rows.insert(notes, noteRow({ ...onServer, user_id: userId }))

  const queued = Array.from({ length: 120 }, () => ({ id: newId(), content: newWord('queued') }))
  const deletedElsewhere = { id: newId(), content: newWord('deleted') }
  const typed = [onServer, queued[0] ?? onServer].map(({ id, content }) => {
    const word = newWord('typed')
    return { word, record: typingIn(id, content, `${content} ${word}`) }
  })
  const files = [newId(), newId()].map((id) => ({ id, filename: newWord('file') }))
  const bytesOf = (name: string) => new TextEncoder().encode(name)
  await mkdir(join(folder, 'attachments'))
  await writeFile(join(folder, 'attachments/a.txt'), bytesOf(files[0]?.filename ?? ''))
  writeOlderLibrary(folder, {
    items: [onServer, ...queued, deletedElsewhere].map((note) => ({
      ...note,
      ...times,
      user_id: userId,
      source: 'text',
      client_updated_at: TIME,
    })),
    outbox: queued.map(({ id, content }) => ({
      op_id: newId(),
      entity: 'item',
      entity_id: id,
      op: 'upsert',
      payload: JSON.stringify({ content, source: 'text' }),
      client_updated_at: TIME,
      status: 'pending',
    })),
    pending_attachments: files.map(({ id, filename }, index) => ({
      id,
      item_id: onServer.id,
      filename,
      mime: 'text/plain',
      upload_status: 'pending',
      file_path: index === 0 ? 'attachments/a.txt' : null,
      base64: index === 0 ? null : base64OfBytes(bytesOf(filename)),
    })),
    sync_state: typed.map(({ record }) => record),
  })

  const device = openMortalDevice(folder)
  const older = testOlderLibrary(folder)
  async function start(steps: number): Promise<LibraryClient> {
    device.endAfter(Number.POSITIVE_INFINITY)
    const opened = await device.openLibrary(server, anna)
    client = opened
    device.endAfter(steps)
    await opened.signIn()
    await migrateOlderLibrary(opened, older, { own: [userId], others: [] })
    return opened
  }

  for (let cut = 0; cut < CUTS; cut += 1) {
    await start(2 ** (3 + 8 * Math.random()))
      .then(() => sleep(500 * Math.random()))
      .catch(() => {})
    device.endAfter(0)
    await client?.close().catch(() => {})
    if (Math.random() < 0.5) await device.setLibraryAside(userId)
  }
  const { db, flush } = await start(Number.POSITIVE_INFINITY)
  await expect.poll(async () => (await flush()).total).toBe(0)

  const words = [onServer, ...queued].map(({ content }) => content)
  const all = [...words, ...typed.map(({ word }) => word)].sort()
  const wordsIn = (texts: { content: string }[]) =>
    texts.flatMap(({ content }) => content.match(/w\S+/g) ?? []).sort()
  // The server saves a note's text first, and updates the note's row a little later.
  await expect.poll(() => wordsIn(rows.where(notes, Sql`deleted_at IS NULL`))).toEqual(all)
  await expect
    .poll(async () =>
      wordsIn(await db.getAll(Sql`SELECT content FROM items WHERE deleted_at IS NULL`)),
    )
    .toEqual(all)
  const serverFiles = rows.where(attachments, Sql`deleted_at IS NULL`)
  expect(serverFiles.map(({ filename }) => filename).sort()).toEqual(
    files.map(({ filename }) => filename).sort(),
  )
  for (const { id, filename } of serverFiles) {
    const stored = await readFile(join(server.folder, 'files', userId, `attachment-${id}`))
    expect(stored.equals(bytesOf(filename ?? ''))).toBe(true)
  }
})
