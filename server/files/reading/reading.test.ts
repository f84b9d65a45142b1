import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import { attachments } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { listNoteAttachmentsResponseSchema } from '@fendles/core/wire/attachments'
import { paths } from '@fendles/core/wire/paths'
import { searchByMeaningResponseSchema } from '@fendles/core/wire/search'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestProvider } from '../../ai/testProvider'
import { noteOp, openTestAccount, type TestAccount } from '../../operations/testAccount'
import type { Settings } from '../../settings'
import { accountRows } from '../../storage/accountRows'
import { startTestServer, type TestServer } from '../../testServer'
import { readInSeparateProcess } from './fileReader'
import { saveFileText } from './readFileText'
import { hugePicture, lockedPdf, pdfOf, pictureOf } from './testFiles'

/** The reader process has to start first, which takes a while on busy machines. */
const SLOW_TEST = { timeout: 100_000 }

let server: TestServer
let anna: TestAccount
let noteId: string

async function start(settings: Partial<Settings> = {}): Promise<void> {
  server = await startTestServer(settings)
  anna = await openTestAccount(server)
  noteId = newId()
  await anna.push(noteOp(noteId, { content: ' ', source: 'text' }))
}

beforeEach(() => start())
afterEach(() => server.stop())

async function add(mime: string, bytes: Buffer, filename?: string): Promise<string> {
  const kind = mime.startsWith('image/') ? 'image' : 'file'
  const addedAt = new Date().toISOString()
  const file = { id: newId(), kind, mime, filename, byteSize: bytes.length }
  const body = { ...file, inline: false, addedAt }
  const answer = await anna.ask(paths.files.upload(idFrom(noteId)), { method: 'POST', body })
  const { uploadUrl = '' } = createAttachmentUploadResponseSchema.parse(await answer.json())
  expect((await fetch(uploadUrl, { method: 'PUT', body: Uint8Array.from(bytes) })).status).toBe(200)
  return body.id
}

async function read(id: string) {
  const answer = await anna.ask(paths.files.ofNote(idFrom(noteId)))
  const { attachments: files } = listNoteAttachmentsResponseSchema.parse(await answer.json())
  const file = files.find((one) => one.id === id)
  return file && [file.readStatus, file.extractedText || file.readFailureReason]
}

/** Restarts the server with a database as an earlier version has left it. */
const upgradeFrom = (version: number, change: string) =>
  server.restart(() => {
    const db = new DatabaseSync(join(server.folder, 'server.db'))
    db.exec(`${change}; PRAGMA user_version = ${version}`)
    db.close()
  })

async function search(q: string) {
  const answer = await anna.ask(paths.search.byMeaning, { method: 'POST', body: { q } })
  const { results } = searchByMeaningResponseSchema.parse(await answer.json())
  return results.map(({ id, matchedIn }) => [id, matchedIn])
}

test(
  'reads the text in files once the person allows AI, and finds it in searches',
  SLOW_TEST,
  async () => {
    const scanned = { text: 'Lease for the boathouse', scan: 'Straße zum Hafen' }
    const pdf = await add('application/pdf', pdfOf(scanned))
    const picture = await add('image/png', pictureOf('Bring the blue tent'))
    const table = await add('text/csv', Buffer.from('Käse;Brötchen', 'latin1'), 'old_Menu.csv')
    expect(await read(picture)).toEqual([null, null])

    await anna.allowAi()
    await expect
      .poll(() => read(pdf), SLOW_TEST)
      .toEqual(['read', 'Lease for the boathouse\n\nStraße zum Hafen'])
    await expect.poll(() => read(picture), SLOW_TEST).toEqual(['read', 'Bring the blue tent'])
    await expect.poll(() => read(table), SLOW_TEST).toEqual(['read', 'Käse;Brötchen'])
    expect(await search('tents')).toEqual([[noteId, 'photo']])
    expect(await search('lease')).toEqual([[noteId, 'file']])
    expect(await search('menu.csv')).toEqual([[noteId, 'file']])

    accountRows(server.context.db, anna.userId).update(attachments, pdf, { deleted_at: 'now' })
    expect(await search('lease')).toEqual([])
  },
)

test('reads HEIC photos, also those that an earlier version couldn’t read', SLOW_TEST, async () => {
  await anna.allowAi()
  // Stored lying on its side, as phones do.
  const photo = await add('image/heic', readFileSync(join(import.meta.dirname, 'turned.heic')))
  const words = ['read', 'Bring the green tent']
  await expect.poll(() => read(photo), SLOW_TEST).toEqual(words)
  await upgradeFrom(7, `UPDATE file_words SET status = 'failed', words = ''`)
  await expect.poll(() => read(photo), SLOW_TEST).toEqual(words)
})

test(
  'reads on after the pages that were read before, and reads scans that an earlier version has cut off',
  SLOW_TEST,
  async () => {
    const pdf = await add('application/pdf', pdfOf({ text: 'Lease', scan: 'Straße zum Hafen' }))
    const progress = { status: 'reading', words: 'Page one', pages: [0] }
    saveFileText(
      accountRows(server.context.db, anna.userId),
      { id: pdf, noteId: idFrom(noteId) },
      progress,
    )
    await anna.allowAi()
    await expect.poll(() => read(pdf), SLOW_TEST).toEqual(['read', 'Page one\n\nStraße zum Hafen'])
    await upgradeFrom(9, `UPDATE file_words SET problem = 'Only the first of 2 pages was read.'`)
    await expect.poll(() => read(pdf), SLOW_TEST).toEqual(['read', 'Lease\n\nStraße zum Hafen'])
  },
)

test(
  'keeps the person’s corrections until they ask to read the file again',
  SLOW_TEST,
  async () => {
    await anna.allowAi()
    const id = await add('image/png', pictureOf('Bring the blue tent'))
    const body = { extractedText: 'Bring the red tent' }
    await anna.ask(paths.files.one(idFrom(noteId), id), { method: 'PATCH', body })
    const later = await add('text/plain', Buffer.from('Later'))
    await expect.poll(() => read(later), SLOW_TEST).toEqual(['read', 'Later'])
    expect(await read(id)).toEqual(['read', 'Bring the red tent'])
    await anna.ask(paths.files.readAgain(idFrom(noteId), id), { method: 'POST', body: {} })
    await expect.poll(() => read(id), SLOW_TEST).toEqual(['read', 'Bring the blue tent'])
  },
)

test('says why files can’t be read, and still reads the others', SLOW_TEST, async () => {
  await anna.allowAi()
  const files: [string, Buffer, string][] = [
    ['image/png', hugePicture(), 'This picture is too large for Fendles to read.'],
    ['image/png', Buffer.from('No picture'), 'Fendles couldn’t open this file. It may be damaged.'],
    ['application/pdf', lockedPdf(), 'This PDF is locked with a password.'],
    ['video/mp4', Buffer.from('A film'), 'Fendles can’t read the words in videos.'],
  ]
  const ids = await Promise.all(files.map(([mime, bytes]) => add(mime, bytes)))
  const last = await add('text/plain', Buffer.from('The last one'))
  await expect.poll(() => read(last), SLOW_TEST).toEqual(['read', 'The last one'])
  for (const [index, [, , problem]] of files.entries()) {
    await expect.poll(() => read(ids[index] ?? ''), SLOW_TEST).toEqual(['failed', problem])
  }
})

test('stops reading an endless file without affecting other files', SLOW_TEST, async () => {
  const endless = { path: '/dev/zero', mime: 'application/pdf' }
  const harmless = { path: import.meta.filename, mime: 'text/plain' }
  const never = new AbortController().signal
  const readings = [
    readInSeparateProcess(anna.userId, endless, AbortSignal.timeout(2000)),
    readInSeparateProcess(anna.userId, harmless, never),
  ]
  await expect(readings[0]).rejects.toThrow()
  expect(await readings[1]).toHaveProperty('words')
})

test('describes pictures without text, and retries if the model fails', SLOW_TEST, async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await server.stop()
  const provider = await startTestProvider()
  provider.answer = (material) =>
    JSON.stringify(material).includes('data:image/png;base64,')
      ? { description: 'A lighthouse at night.', words: '' }
      : {}
  await start({ ai: provider.settings })
  await anna.allowAi()
  const { key } = provider.settings
  provider.settings.key = 'another-key'
  await add('image/png', pictureOf(''))
  const retried = server.context.db.prepare(
    Sql`SELECT 1 FROM jobs WHERE kind = 'read_file' AND tries > 0`,
  )
  await expect.poll(() => retried.all(), SLOW_TEST).not.toEqual([])
  provider.settings.key = key
  await expect.poll(() => search('lighthouse'), SLOW_TEST).toEqual([[noteId, 'photo']])
  provider.stop()
})
