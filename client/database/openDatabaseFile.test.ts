import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary } from './testLibrary'
import { startTestSyncServer } from './testSyncServer'

const STALE = JSON.stringify({ version: 24, fingerprint: 'of yesterday' })
let folder: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
})
afterEach(() => rm(folder, { recursive: true }))

test('sets aside a file whose tables don’t match this build, and opens a new one', async () => {
  const server = await startTestSyncServer()
  const times = { created_at: '2026-01-01', updated_at: '2026-01-01' }
  server.put('categories', { id: 'f1', user_id: 'me', name: 'Soups', sort_order: 0, ...times })

  const before = await openTestLibrary({ folder })
  await before.powersync.connect(server.connector())
  await before.powersync.waitForFirstSync()
  await before.powersync.disconnect()
  await before.execute(Sql`CREATE TABLE of_yesterday (id TEXT)`)
  await before.execute(Sql`UPDATE client_state SET value = ? WHERE name = 'schema'`, [STALE])
  await before.close()

  const db = await openTestLibrary({ folder })
  expect(await db.get(Sql`SELECT 1 FROM sqlite_master WHERE name = 'of_yesterday'`)).toBeNull()
  expect(await readdir(folder)).toContainEqual(expect.stringMatching(/^earlier-\d+-fendles.*db$/))
  expect(await db.getAll(Sql`SELECT id FROM categories`)).toEqual([])
  expect(db.powersync.currentStatus.hasSynced).toBe(false)
  await db.powersync.connect(server.connector())
  await expect.poll(() => db.getAll(Sql`SELECT id FROM categories`)).toEqual([{ id: 'f1' }])
  await db.close()
  await server.stop()
})
