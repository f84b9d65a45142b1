import { createHash } from 'node:crypto'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments } from '@fendles/core/schema/noteTables'
import { listNoteAttachmentsResponseSchema } from '@fendles/core/wire/attachments'
import { paths } from '@fendles/core/wire/paths'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestPerson, type TestServer } from '../testServer'

const BYTES = Buffer.from('the bytes of a picture')
const original = {
  sha256: createHash('sha256').update(BYTES).digest('hex'),
  byteSize: BYTES.length,
}

let appFolder: string
let server: TestServer
let anna: TestPerson
let noteId: string

beforeEach(async () => {
  appFolder = await mkdtemp(join(tmpdir(), 'fendles-app-'))
  await writeFile(join(appFolder, 'index.html'), 'The app, for every address without a file.')
  server = await startTestServer({ appFolder })
  anna = await server.person('anna')
  noteId = newId()
  const now = '2026-05-01T10:00:00.000000Z'
  accountRows(server.context.db, anna.userId).insert(notes, {
    id: noteId,
    user_id: anna.userId,
    content: '',
    source: 'text',
    client_updated_at: now,
    created_at: now,
    updated_at: now,
  })
})

afterEach(async () => {
  await server.stop()
  await rm(appFolder, { recursive: true })
})

test('a file is announced, sent, listed and read back, also in parts', async () => {
  const { attachment, upload } = await announce({ original })
  expect((await send(upload, BYTES)).status).toBe(200)
  expect((await send(upload, BYTES)).status).toBe(412)

  const [listed] = (await list()).attachments
  expect(listed).toMatchObject({ id: attachment?.id, itemId: noteId, originalReceipt: original })
  const whole = await fetch(listed?.url ?? '')
  expect([whole.headers.get('content-type'), await whole.text()]).toEqual([
    'image/png',
    BYTES.toString(),
  ])
  const part = await fetch(listed?.url ?? '', { headers: { range: 'bytes=4-8' } })
  expect([part.status, await part.text()]).toEqual([206, 'bytes'])
})

test('bytes other than those announced are thrown away', async () => {
  const { attachment, upload } = await announce({ original })
  await send(upload, Buffer.from('something else'))
  expect(await list()).toEqual({
    attachments: [],
    uploads: [{ id: attachment?.id, itemId: noteId, originalFailure: 'content_mismatch' }],
  })
  expect((await send(upload, BYTES)).status).toBe(200)
  expect((await list()).attachments).toHaveLength(1)
})

test('a file is closed to everybody without its address', async () => {
  const { attachment, upload } = await announce({})
  await send(upload, BYTES)
  const url = new URL((await list()).attachments[0]?.url ?? '')
  const forWriting = new URL(upload?.url ?? '').searchParams.get('permission')
  const eva = await server.person('eva')
  expect([
    (await fetch(url.origin + url.pathname)).status,
    (await fetch(`${url.origin}${url.pathname}?permission=${forWriting}`)).status,
    (await fetch(url, { method: 'PUT', body: BYTES })).status,
    (await eva.ask(`/v1/items/${noteId}/attachments`)).status,
  ]).toEqual([404, 404, 403, 404])
  const stolen = {
    id: attachment?.id,
    kind: 'image',
    mime: 'image/png',
    byteSize: 1,
    inline: false,
  }
  const path = `/v1/items/${noteId}/attachments/upload`
  expect((await eva.ask(path, { method: 'POST', body: stolen })).status).toBe(404)
})

test('signing out closes the addresses of before', async () => {
  const { upload } = await announce({})
  await send(upload, BYTES)
  const [listed] = (await list()).attachments
  server.context.sessions.endAllOf(anna.userId)
  expect((await fetch(listed?.url ?? '')).status).toBe(404)
  expect((await send(upload, BYTES)).status).toBe(403)
})

test('an upload that breaks off leaves nothing and can be sent again', async () => {
  const { upload } = await announce({ original })
  const { port, pathname, search } = new URL(upload?.url ?? '')
  const socket = connect(Number(port), 'localhost')
  const length = `Content-Length: ${BYTES.length}`
  socket.write(`PUT ${pathname}${search} HTTP/1.1\r\nHost: localhost\r\n${length}\r\n\r\nthe by`)
  const incoming = () => readdir(join(server.folder, 'incoming')).catch(() => [])
  await expect.poll(incoming).toHaveLength(1)
  socket.destroy()
  await expect.poll(incoming).toEqual([])
  expect((await send(upload, BYTES)).status).toBe(200)
})

test('a stored original is never replaced', async () => {
  const { upload } = await announce({ original })
  await send(upload, BYTES)
  const other = Buffer.from('other bytes')
  expect((await send({ url: '', contentType: '', ...upload, headers: {} }, other)).status).toBe(412)
  expect((await list()).attachments).toHaveLength(1)
})

test('a file that is missing on the disk is not found, and taken again', async () => {
  const { attachment, upload } = await announce({ original })
  await send(upload, BYTES)
  const [listed] = (await list()).attachments
  await rm(join(server.folder, 'files'), { recursive: true })
  expect((await fetch(listed?.url ?? '')).status).toBe(404)
  const again = await announce({ id: attachment?.id, original })
  expect((await send(again.upload, BYTES)).status).toBe(200)
  expect(await (await fetch(listed?.url ?? '')).text()).toBe(BYTES.toString())
})

test('files keep their place in the note, and leave the library with it', async () => {
  const [first, second] = [await announce({}), await announce({})]
  await send(second.upload, BYTES)
  await send(first.upload, BYTES)
  await send(second.upload, BYTES)
  const rows = accountRows(server.context.db, anna.userId)
  const places = [first, second].map(({ attachment }) => [attachment?.id, attachment?.ordinal])
  expect((await list()).attachments.map(({ id, ordinal }) => [id, ordinal])).toEqual(places)
  expect(places.map(([id]) => rows.find(attachments, String(id))?.ordinal)).toEqual([0, 1])

  const all = async () => (await (await anna.ask(paths.files.all)).json()).attachments
  expect(await all()).toHaveLength(2)
  rows.update(notes, noteId, { deleted_at: '2026-05-02T10:00:00.000000Z' })
  expect(await all()).toEqual([])
})

test('a file over the limit is refused and leaves nothing', async () => {
  const { upload } = await announce({})
  expect((await send(upload, Buffer.alloc(5 * 1024 * 1024 + 1))).status).toBe(413)
  expect((await list()).attachments).toEqual([])
})

async function announce(details: object) {
  const file = {
    id: newId(),
    kind: 'image',
    mime: 'image/png',
    byteSize: BYTES.length,
    inline: true,
  }
  const path = `/v1/items/${noteId}/attachments/upload`
  const answer = await anna.ask(path, { method: 'POST', body: { ...file, ...details } })
  return createAttachmentUploadResponseSchema.parse(await answer.json())
}

type Upload = Awaited<ReturnType<typeof announce>>['upload']

function send(upload: Upload, body: Buffer) {
  return fetch(upload?.url ?? '', {
    method: 'PUT',
    headers: upload?.headers,
    body: new Uint8Array(body),
  })
}

async function list() {
  const answer = await anna.ask(`/v1/items/${noteId}/attachments`)
  return listNoteAttachmentsResponseSchema.parse(await answer.json())
}
