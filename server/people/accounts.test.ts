import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import { TRANSCRIPT_ERROR_NO_TRANSCRIBER } from '@fendles/core/recordings/transcriptErrors'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { expect, test, vi } from 'vitest'
import { pictureOf } from '../files/reading/testFiles'
import { startTestSite } from '../links/testSite'
import { noteOp, openTestAccount } from '../operations/testAccount'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'

const PICTURE = pictureOf('A loaf')

test('leaves nothing behind if an account is deleted while it is being used', async () => {
  const complaints = vi.spyOn(console, 'error')
  const site = await startTestSite()
  const server = await startTestServer({ ownSites: [site.origin] })
  site.pages.set('/loaf.png', (response) => {
    response.setHeader('content-type', 'image/png')
    setTimeout(() => response.end(PICTURE), 20)
  })
  const head = '<title>Bread</title><meta property="og:image" content="/loaf.png">'
  site.pages.set('/bread', `${head}<p>${'All about bread. '.repeat(50)}</p>`)

  const accounts = Array.from({ length: 20 }, async (_, number) => {
    const person = await openTestAccount(server)
    await person.allowAi()
    const uploads: number[] = []
    const pushes: number[] = []

    async function upload(noteId: string): Promise<void> {
      const file = { id: newId(), kind: 'image', mime: 'image/png', byteSize: PICTURE.length }
      const body = { ...file, inline: false, addedAt: new Date().toISOString() }
      const answer = await person.ask(paths.files.upload(idFrom(noteId)), { method: 'POST', body })
      if (answer.status !== 200) return
      const { uploadUrl = '' } = createAttachmentUploadResponseSchema.parse(await answer.json())
      const sending = { method: 'PUT', body: slowly(PICTURE), duplex: 'half' }
      const sent = await fetch(uploadUrl, sending as object)
      uploads.push(sent.status)
    }

    async function write(): Promise<void> {
      let status = 200
      while (status === 200) {
        const id = newId()
        const op = noteOp(id, { content: `${site.origin}/bread and more`, source: 'text' })
        const clientUpdatedAt = new Date().toISOString()
        const body = { ops: [{ opId: newId(), clientUpdatedAt, op: 'upsert', ...op }] }
        status = (await person.ask(paths.sync.push, { method: 'POST', body })).status
        pushes.push(status)
        await upload(id)
      }
    }

    const writing = [write(), write()]
    // The server reads a note's links only once the note hasn't changed for a moment.
    await wait(300 + 200 * number)
    // On a busy machine, an upload takes longer than the wait above.
    if (number % 2 === 1) await expect.poll(() => uploads).toContain(200)
    const { status: deletion } = await person.ask(paths.me.person, { method: 'DELETE' })
    await Promise.all(writing)
    return { deletion, uploads, pushes }
  })

  const answers = await Promise.all(accounts)
  expect(answers.map(({ deletion }) => deletion)).toEqual(answers.map(() => 200))
  expect([...new Set(answers.flatMap(({ pushes }) => pushes))].sort()).toEqual([200, 401])
  // On a busy machine, no upload may be under way when an account is deleted, so none is refused.
  const uploads = new Set(answers.flatMap((answer) => answer.uploads))
  expect([200, 403]).toEqual(expect.arrayContaining([...uploads]))
  // Unfinished work must not write anything, even a second later.
  await wait(1000)
  await expect.poll(() => leftOf(server)).toEqual({ rows: [], files: [] })
  expect(complaints.mock.calls).toEqual([])
  await server.stop()
  await site.stop()
})

test('a deleted account doesn’t come back if the person signs up again or the server restarts', async () => {
  const transcriber = { url: 'http://localhost:9', key: 'none', model: '' }
  const server = await startTestServer({ transcriber })
  const anna = await openTestAccount(server, 'anna')
  const id = await anna.note('Nobody but me may read this.')
  const now = isoNow()
  anna.rows.insert(recordings, {
    id: newId(),
    item_id: id,
    transcript_error: TRANSCRIPT_ERROR_NO_TRANSCRIBER,
    created_at: now,
    updated_at: now,
  })
  await anna.ask(paths.me.person, { method: 'DELETE' })
  const newAccount = await openTestAccount(server, 'anna')
  expect(newAccount.userId).not.toBe(anna.userId)
  expect(newAccount.rows.where(notes, Sql`TRUE`)).toEqual([])

  // At startup, the server retries recordings that it couldn't transcribe before, such as the one above.
  await server.restart()
  expect(accountRows(server.context.db, anna.userId).where(notes, Sql`TRUE`)).toEqual([])
  await expect.poll(server.context.people.deleted).toEqual([])
  expect((await newAccount.ask(paths.me.person)).status).toBe(200)
  await server.stop()
})

function leftOf({ context: { db }, folder }: TestServer) {
  const tables = db.prepare(Sql`SELECT t.name, c.name AS owner FROM sqlite_schema AS t
    JOIN pragma_table_info(t.name) AS c
    WHERE t.type = 'table' AND c.name IN ('account', 'user_id', 'bucket')`)
  const rows = tables.all().flatMap(({ name, owner }) => {
    const counted = db.prepare(Sql`SELECT count(*) AS count FROM ${quoteIdent(String(name))}`).get()
    return counted?.count ? [`${name}.${owner}: ${counted.count}`] : []
  })
  const files = ['files', 'incoming'].map((name) => join(folder, name)).filter(existsSync)
  return { rows, files: files.flatMap((path) => readdirSync(path)) }
}

async function* slowly(bytes: Uint8Array): AsyncGenerator<Uint8Array> {
  yield bytes.subarray(0, 9)
  await wait(50)
  yield bytes.subarray(9)
}
