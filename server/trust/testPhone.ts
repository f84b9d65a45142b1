import { setTimeout as sleep } from 'node:timers/promises'
import {
  readLibraryFactsWithPrefix,
  writeLibraryFact,
} from '@fendles/client/database/libraryFactTable'
import type { SqlRow } from '@fendles/client/database/port'
import { testPlatform } from '@fendles/client/database/testLibrary'
import { testFiles } from '@fendles/client/files/testFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openClient } from '@fendles/client/library/openClient'
import { countUnsent } from '@fendles/client/library/unsentWork'
import { databaseFileName, earlierFileName } from '@fendles/client/schema/libraryFile'
import { addFile } from '@fendles/client/writes/files/addFile'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { addNoteToFendle } from '@fendles/client/writes/notes/noteFilings'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { attachmentPath } from '@fendles/core/files/filePaths'
import { type AccountId, type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { rowsOf } from '../testDevice'
import { appendLine } from '../testWrites'
import { testFileBytes } from './testFileBytes'

// A phone in a separate process, which can be killed at any moment. It writes at random until it is told to stop, and
// reports what it has saved. Each write also records itself in the same transaction, so the library must contain
// exactly the recorded writes in the end.

export type PhoneOptions = {
  folder: string
  url: string
  session: string
  userId: AccountId
  /** A note in which only this device writes. */
  ownNoteId: NoteId
  /** A note in which both devices write. */
  jointNoteId: string
  inboxId: FendleId
}

/** What a write did, and the text by which to find it. */
export type Written = { kind: keyof typeof WRITES; text: string }

export type PhoneReport = {
  unsent: number
  written: Written[]
  /** Texts that the server refused, which the device keeps for the person. */
  refused: string
  rows: Record<string, SqlRow[]>
}

const options: PhoneOptions = JSON.parse(process.argv[2] ?? '')
const WRITTEN = 'written-by-test:'

const WRITES = {
  ownLine: (ctx: WriteContext, line: string) => appendLine(ctx, { id: options.ownNoteId, line }),
  jointLine: (ctx: WriteContext, line: string) =>
    appendLine(ctx, { id: options.jointNoteId, line }),
  // The server counts how often a note was filed, so a repeated change would be noticed.
  filing: (ctx: WriteContext) => addNoteToFendle(ctx, options.ownNoteId, options.inboxId),
  note: (ctx: WriteContext, content: string) => makeNote(ctx, { content }),
  file: addTestFile,
  deletedNote: async (ctx: WriteContext, content: string) =>
    deleteNotes(ctx, [(await makeNote(ctx, { content })).id]),
}

process.on('disconnect', () => process.exit()) // The test has ended.
let isResting = false
const client = await openDevice()
// Writes at least once, even if the test kills this process right after its first report.
await write()
process.on('message', async (message) => {
  if (message === 'rest') isResting = true
  else process.send?.(await report())
})
while (!isResting) await write()

async function write(): Promise<void> {
  process.send?.(await client.write(writeSomething))
  await sleep(10 * Math.random())
}

async function addTestFile(ctx: WriteContext, word: string): Promise<void> {
  const id = ctx.newId()
  const bytes = testFileBytes(word)
  await client.files.write(attachmentPath({ id, mime: 'text/plain' }), bytes)
  const file = { kind: 'file', mime: 'text/plain', byteSize: bytes.length, inline: false } as const
  await addFile(ctx, { ...file, id, noteId: options.ownNoteId, name: word })
}

async function openDevice(): Promise<LibraryClient> {
  const platform = testPlatform(options.folder)
  const fileName = databaseFileName(options.userId)
  // Simulates an app update with different tables.
  if (Math.random() < 0.5) await platform.renameDatabaseFile(fileName, earlierFileName(fileName))
  const opened = await openClient({
    userId: options.userId,
    platform,
    files: testFiles(options.folder),
    api: { baseUrl: options.url, getHeaders },
    isSignedIn: () => true,
    network: { isOnline: () => true, subscribe: () => () => {} },
    retryDelayMs: 100,
    onError: () => {},
  })
  while (opened.userId === null) {
    await opened.signIn().catch(() => sleep(100))
  }
  await opened.db.powersync.waitForFirstSync()
  return opened
}

async function getHeaders(): Promise<Record<string, string>> {
  const answer = await fetch(options.url + paths.auth.token, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ session: options.session }),
  })
  const { token } = await answer.json()
  return { authorization: `Bearer ${token}` }
}

async function writeSomething(ctx: WriteContext): Promise<string> {
  const kinds = Object.keys(WRITES) as Written['kind'][]
  const drawn = kinds[Math.floor(Math.random() * kinds.length)] ?? 'note'
  // Adds fewer files, because sending one takes as long as sending hundreds of changes.
  const kind = drawn === 'file' && Math.random() > 0.1 ? 'ownLine' : drawn
  const written: Written = { kind, text: `w${newId()}` }
  await WRITES[kind](ctx, written.text)
  await writeLibraryFact(ctx.tx, WRITTEN + ctx.newId(), JSON.stringify(written))
  return written.text
}

async function report(): Promise<PhoneReport> {
  const { db } = client
  const written = await readLibraryFactsWithPrefix(db, WRITTEN)
  const refused = await db.getAll(Sql`SELECT payload FROM refused_writes`)
  return {
    unsent: (await countUnsent(db)).sendable,
    written: [...written].sort().map(([, text]) => JSON.parse(text)),
    refused: JSON.stringify(refused),
    rows: await rowsOf(db),
  }
}
