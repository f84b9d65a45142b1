import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { testPlatform } from '@fendles/client/database/testLibrary'
import { testFiles } from '@fendles/client/files/testFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openClient } from '@fendles/client/library/openClient'
import { databaseFileName } from '@fendles/client/schema/libraryFile'
import { MAIN_QUEUE } from '@fendles/client/schema/uploadQueue'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { setFendleColor } from '@fendles/client/writes/fendles/editFendle'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { setNotesStatus } from '@fendles/client/writes/notes/setNotesStatus'
import type { NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestPerson, type TestServer } from '../testServer'
import { openMortalDevice } from './testMortalDevice'

const PAGE_SIZE = 4096

let server: TestServer
let anna: TestPerson
let folder: string
let client: LibraryClient

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  folder = await mkdtemp(join(tmpdir(), 'fendles-damaged-'))
})
afterEach(async () => {
  await client.close()
  await server.stop()
  await rm(folder, { recursive: true })
})

async function openLibrary({ isOnline = true } = {}): Promise<void> {
  const noNetwork = () => Promise.reject(new TypeError('No network.'))
  client = await openClient({
    userId: anna.userId,
    platform: testPlatform(folder),
    files: testFiles(folder),
    api: {
      baseUrl: server.url,
      getHeaders: anna.getHeaders,
      fetch: isOnline ? fetch : noNetwork,
    },
    isSignedIn: () => true,
    network: { isOnline: () => isOnline, subscribe: () => () => {} },
    retryDelayMs: 50,
    onError: () => {},
  })
  await client.signIn()
}

async function type(noteId: NoteId, words: string): Promise<void> {
  const text = client.openNoteText(noteId)
  await expect.poll(() => text.doc).not.toBeNull()
  text.doc?.getText('body').insert(0, words)
  await text.flushLocal()
  text.close()
}

const allSent = () => expect.poll(async () => (await client.flush()).total).toBe(0)

type Damage = (page: Buffer, first: Buffer) => void

const overwrite: Damage = (page) => page.fill(7)

// SQLite doesn't notice the next two kinds of damage.
const replaceByFirst: Damage = (page, first) => first.copy(page)
const misspell: Damage = (page) => {
  const at = page.indexOf('Untouched')
  if (at !== -1) page.write('Unt??ched', at)
}

const waitForDownload = (id: string) =>
  expect
    .poll(() =>
      client.db.get(
        Sql`SELECT 1 FROM ps_oplog o JOIN ps_buckets b ON b.id = o.bucket
        WHERE o.row_id = ? AND o.op_id <= b.last_applied_op`,
        [id],
      ),
    )
    .not.toBeNull()

/** Only works while the library is closed. */
async function damage(pages: string, change: Damage): Promise<void> {
  const path = join(folder, databaseFileName(anna.userId))
  const db = new DatabaseSync(path)
  db.exec('PRAGMA journal_mode = DELETE')
  const pageRows = db.prepare(`SELECT pageno - 1 AS number FROM dbstat WHERE ${pages}`).all()
  db.close()
  expect(pageRows).not.toEqual([])
  const bytes = await readFile(path)
  const [first = bytes, ...others] = pageRows.map(({ number }) => {
    const start = Number(number) * PAGE_SIZE
    return bytes.subarray(start, start + PAGE_SIZE)
  })
  for (const page of [first, ...others]) change(page, first)
  await writeFile(path, bytes)
}

test.each([
  ['the upload queue', `name = '${MAIN_QUEUE}'`, overwrite, 'stays'],
  [
    'the start of the upload queue',
    `name = '${MAIN_QUEUE}' AND path = '/000/'`,
    overwrite,
    'stays',
  ],
  [
    'every page of the upload queue except the first',
    `name = '${MAIN_QUEUE}' AND pagetype = 'leaf'`,
    replaceByFirst,
    'stays',
  ],
  ['the queue of typed text', "name = 'note_text_updates'", overwrite, 'stays'],
  ['the list of tables', "name = 'sqlite_schema' AND path = '/003/'", overwrite, 'stays'],
  ['the table of notes', "name = 'items' AND pagetype = 'leaf'", overwrite, 'goes'],
  ['an index', "name = 'sqlite_autoindex_client_state_1'", overwrite, 'goes'],
])('loses no word if %s is damaged', async (_what, pages, change, damagedFile) => {
  await openLibrary()
  await client.write(makeNote, { content: 'Untouched' })
  const { id: sentNote } = await client.write(makeNote, { content: 'Known' })
  await allSent()
  const document = Sql`SELECT 1 FROM note_doc_downloads WHERE note_id = ? AND state != ''`
  await expect.poll(() => client.db.get(document, [sentNote])).not.toBeNull()
  await client.close()

  await openLibrary({ isOnline: false })
  await type(sentNote, '- [ ] Typed\n')
  const fendle = await client.write(createFendle, { name: 'Trips', parentId: null })
  const { id: unsentNote } = await client.write(makeNote, { content: 'Made', fendles: [fendle] })
  await type(unsentNote, 'Later ')
  const others = Array.from({ length: 40 }, (_, index) => `Note ${index} ${'and '.repeat(50)}`)
  for (const content of others) await client.write(makeNote, { content })
  await client.write(setFendleColor, { fendleId: fendle, color: '#4A90D9' })
  await client.write(setNotesStatus, [unsentNote], 'archived')
  await client.close()

  await damage("name = 'items'", misspell)
  await damage(pages, change)
  const device = openMortalDevice(folder)
  await device.setLibraryAside(anna.userId)
  // The app is killed several times while it restores the library.
  for (const steps of [5, 20, 80, 200]) {
    device.endAfter(steps)
    const killed = await device.openLibrary(server, anna).catch(() => null)
    await killed?.signIn().catch(() => {})
    device.endAfter(0)
    await killed?.close().catch(() => {})
  }
  await openLibrary()
  await allSent()

  const rows = accountRows(server.context.db, anna.userId)
  const contents = () => rows.where(notes, Sql`deleted_at IS NULL`).map(({ content }) => content)
  const written = ['Untouched', '- [ ] Typed\nKnown', 'Later Made', ...others]
  await expect.poll(() => contents().sort()).toEqual(written.sort())
  expect(rows.where(fendles, Sql`name = 'Trips'`)).toHaveLength(1)
  expect(
    rows.where(noteFilings, Sql`item_id = ${quoteText(unsentNote)} AND deleted_at IS NULL`),
  ).toHaveLength(1)
  await expect.poll(() => rows.where(things, Sql`name = 'Typed'`)).toHaveLength(1)
  const libraries = (await readdir(folder)).filter((name) => name.endsWith('.db'))
  expect(libraries).toHaveLength(damagedFile === 'stays' ? 2 : 1)
})

test('doesn’t overwrite newer changes on the server if a library is damaged twice without syncing in between', async () => {
  const { setLibraryAside } = openMortalDevice(folder)
  await openLibrary()
  const fendleId = await client.write(createFendle, { name: 'Trips', parentId: null })
  await client.write(makeNote, { content: 'Soup', fendles: [fendleId] })
  await allSent()
  await waitForDownload(fendleId)
  await client.close()
  await damage("name = 'items'", overwrite)
  await setLibraryAside(anna.userId)

  await openLibrary({ isOnline: false })
  await client.close()
  const rows = accountRows(server.context.db, anna.userId)
  rows.update(fendles, fendleId, { name: 'Journeys' })
  await damage(`name = '${MAIN_QUEUE}'`, overwrite)
  await setLibraryAside(anna.userId)
  await openLibrary()
  await allSent()
  expect(rows.find(fendles, fendleId)).toMatchObject({ name: 'Journeys' })
})
