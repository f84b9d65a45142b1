import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { column, Schema, Table } from '@powersync/common'
import { PowerSyncDatabase } from '@powersync/node'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type RunningServer, startServer } from '../startServer'
import { ownBucket } from './buckets'

const schema = new Schema({ items: new Table({ content: column.text }) })
const ANNA = '019b0000-0000-7000-8000-00000000000a'

let folder: string
let server: RunningServer
const devices: PowerSyncDatabase[] = []

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'fendles-sync-'))
  server = await startServer({ port: 0, dataFolder: folder, appFolder: folder })
})

afterEach(async () => {
  for (const device of devices.splice(0)) await device.close()
  await server.stop()
  rmSync(folder, { recursive: true })
})

test('a device downloads the rows, hears of changes and gets its own writes confirmed', async () => {
  put(ANNA, 'note-1', 'first')
  put(ANNA, 'note-2', 'second')
  put('someone else', 'note-3', 'private')
  const phone = await connect(ANNA)
  await phone.waitForFirstSync()
  expect(await contents(phone)).toEqual(['first', 'second'])

  put(ANNA, 'note-1', 'first, changed')
  await expect.poll(() => contents(phone)).toEqual(['first, changed', 'second'])

  await phone.execute("INSERT INTO items (id, content) VALUES ('note-4', 'from the phone')")
  await expect.poll(() => contents(phone)).toEqual(['first, changed', 'second', 'from the phone'])

  const tablet = await connect(ANNA)
  await expect.poll(() => contents(tablet)).toEqual(['first, changed', 'second', 'from the phone'])
})

function put(userId: string, id: string, content: string): void {
  server.context.db
    .prepare(`INSERT INTO sync_ops (bucket, priority, op, object_type, object_id, data)
      VALUES (?, 2, 'PUT', 'items', ?, ?)`)
    .run(ownBucket(userId, 2), id, JSON.stringify({ content }))
  server.context.wakeUps.wake(userId)
}

async function connect(userId: string): Promise<PowerSyncDatabase> {
  const device = new PowerSyncDatabase({
    schema,
    database: {
      dbFilename: `device-${devices.length}.db`,
      dbLocation: folder,
      implementation: { type: 'node:sqlite' },
    },
  })
  devices.push(device)
  await device.connect({
    async fetchCredentials() {
      const session = await server.context.tokens.sign('session', { sub: userId }, 60)
      const answer = await fetch(`${server.url}/v1/sync/token`, {
        method: 'POST',
        headers: { authorization: `Bearer ${session}` },
      })
      return answer.json()
    },
    async uploadData(db) {
      const batch = await db.getCrudBatch()
      for (const { id, opData } of batch?.crud ?? []) put(userId, id, opData?.content)
      await batch?.complete()
    },
  })
  return device
}

async function contents(device: PowerSyncDatabase): Promise<string[]> {
  const rows = await device.getAll<{ content: string }>('SELECT content FROM items ORDER BY id')
  return rows.map(({ content }) => content)
}
