import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, testPlatform } from '../../database/testLibrary'
import { rowTimes } from '../../database/testRows'
import { startTestSyncServer } from '../../database/testSyncServer'
import { databaseFileName } from '../../schema/libraryFile'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { migrateStoredFiles } from './migrateStoredFiles'

test('after an app update, shows the old library until the server’s rows arrive', async () => {
  const server = await startTestSyncServer()
  const folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  const platform = testPlatform(folder)
  const fendle = (id: string, name: string) =>
    server.put('categories', { id, name, user_id: TEST_USER, sort_order: 0, ...rowTimes })
  fendle('f1', 'Soups')
  fendle('f2', 'Trips')
  const before = await openTestLibrary({ folder })
  await before.powersync.connect(server.connector())
  await before.powersync.waitForFirstSync()
  await before.execute(Sql`INSERT INTO note_text_docs (item_id, state) VALUES ('n1', x'0102')`)
  await before.close()
  await platform.renameDatabaseFile(databaseFileName(TEST_USER), databaseFileName(TEST_USER, 23))

  const db = await openTestLibrary({ folder })
  const onError = (_context: string, error: unknown) => expect.fail(String(error))
  await migrateStoredFiles(db, { platform, userId: TEST_USER, onError })
  const names = () => db.getAll(Sql`SELECT name FROM categories ORDER BY id`)
  expect(await names()).toEqual([{ name: 'Soups' }, { name: 'Trips' }])
  expect(await db.getAll(Sql`SELECT item_id FROM note_text_docs`)).toEqual([{ item_id: 'n1' }])
  expect(await db.getAll(Sql`SELECT id FROM ${MAIN_QUEUE_SQL}`)).toEqual([])

  const offline = { fetchCredentials: () => Promise.reject(new TypeError('No network.')) }
  await db.powersync.connect({ ...server.connector(), ...offline })
  await expect.poll(() => db.powersync.currentStatus.hasSynced).toBe(true)
  await db.powersync.disconnect()

  server.remove('categories', 'f1')
  fendle('f2', 'Journeys')
  await db.powersync.connect(server.connector())
  await expect.poll(names).toEqual([{ name: 'Journeys' }])
  await db.close()
  await server.stop()
  await rm(folder, { recursive: true })
})
