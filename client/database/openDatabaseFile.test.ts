import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { SchemaMismatchError } from './prepareDatabase'
import { buildSearchIndex } from './searchIndex'
import { openTestLibrary } from './testLibrary'
import { startTestSyncServer } from './testSyncServer'

const STALE = JSON.stringify({ version: 24, fingerprint: 'of yesterday' })
let folder: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
})
afterEach(() => rm(folder, { recursive: true }))

test('a development file with other tables starts over and downloads its rows again', async () => {
  const server = await startTestSyncServer()
  const times = { created_at: '2026-01-01', updated_at: '2026-01-01' }
  server.put('categories', { id: 'f1', user_id: 'me', name: 'Soups', sort_order: 0, ...times })

  const before = await openTestLibrary({ folder })
  await before.powersync.connect(server.connector())
  await before.powersync.waitForFirstSync()
  await before.powersync.disconnect()
  await buildSearchIndex(before, 'then')
  await before.execute('CREATE TABLE of_yesterday (id TEXT)')
  await before.execute("UPDATE client_state SET value = ? WHERE name = 'schema'", [STALE])
  await before.close()

  const db = await openTestLibrary({ folder })
  const left = "SELECT name FROM sqlite_master WHERE name IN ('items_fts', 'of_yesterday')"
  expect(await db.getAll(left)).toEqual([])
  expect(await db.getAll('SELECT id FROM categories')).toEqual([])
  expect(db.powersync.currentStatus.hasSynced).toBe(false)
  await db.powersync.connect(server.connector())
  await expect.poll(() => db.getAll('SELECT id FROM categories')).toEqual([{ id: 'f1' }])
  await db.close()
  await server.stop()
})

test.each([
  ['a changed row', 'INSERT INTO imports (id) VALUES (1)'],
  ['typing', "INSERT INTO note_text_updates VALUES ('u', 'n', x'00', 'now')"],
  ['a draft', "INSERT INTO client_state VALUES ('phone-new-note:ordinary', 'Soup')"],
])('a file with %s that was never sent stays as it is', async (_case, change) => {
  const before = await openTestLibrary({ folder })
  await before.execute(change)
  await before.execute("UPDATE client_state SET value = ? WHERE name = 'schema'", [STALE])
  await before.close()
  for (const _attempt of [1, 2]) {
    await expect(openTestLibrary({ folder })).rejects.toThrow(SchemaMismatchError)
  }
})
