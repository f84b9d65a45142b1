import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import * as Y from 'yjs'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { signUpInFolder, startServerProcess } from '../trust/testServerProcess'
import { openTestWriter } from './testWriter'

const KILLS = 3

test('ends with the same text on three devices although the server is killed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-words-'))
  const { userId, headers } = await signUpInFolder(folder)
  let server = await startServerProcess(folder)
  onTestFinished(async () => {
    await server.kill()
    await rm(folder, { recursive: true })
  })
  const ask = (path: string, { method = 'GET', body }: { method?: string; body?: unknown } = {}) =>
    fetch(server.url + path, { method, headers, body: JSON.stringify(body) })

  const id = newId()
  const first = { content: 'Milk and bread', source: 'text' }
  const create = {
    opId: newId(),
    entity: 'item',
    entityId: id,
    op: 'upsert',
    clientUpdatedAt: new Date().toISOString(),
    payload: first,
  }
  await ask(paths.sync.push, { method: 'POST', body: { ops: [create] } })

  const devices = [1, 2, 3].map(() => openTestWriter(ask, id))
  let isOver = false
  const writing = devices.map(async ({ document, exchange }) => {
    while (!isOver) {
      changeAtRandom(document.getText('body'))
      // The server may be down, or be killed before it answers.
      await exchange().catch(() => {})
      await sleep(20 * Math.random())
    }
  })
  for (let kill = 0; kill < KILLS; kill++) {
    await sleep(700 * Math.random())
    await server.kill()
    server = await startServerProcess(folder, Number(new URL(server.url).port))
  }
  isOver = true
  await Promise.all(writing)

  for (const device of [...devices, ...devices]) expect(await device.exchange()).toBe('ok')
  const [text = '', ...others] = devices.map((device) => device.text())
  expect(text).not.toBe(first.content)
  expect(others).toEqual([text, text])
  // The server updates the rows after a delay, or when it starts again.
  await server.kill()
  server = await startServerProcess(folder)
  const db = openDatabase(folder)
  const rows = accountRows(db, userId)
  await expect.poll(() => rows.find(notes, id)?.content).toBe(text)
  await expect.poll(() => textOf(rows.find(note_doc_downloads, id)?.state)).toBe(text)
  db.close()
})

function changeAtRandom(text: Y.Text): void {
  const offset = Math.floor(Math.random() * (text.length + 1))
  if (Math.random() < 0.3) text.delete(offset, Math.min(3, text.length - offset))
  else text.insert(offset, ['🥛', 'tea ', '\n- [ ] ', 'é'][Math.floor(Math.random() * 4)] ?? '')
}

function textOf(state: string | null | undefined): string {
  const document = new Y.Doc()
  if (state) Y.applyUpdate(document, Buffer.from(state, 'base64'))
  return document.getText('body').toString()
}
