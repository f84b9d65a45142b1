import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { copyMigrationRecord } from '../library/stored/copyMigrationRecord'
import { MAIN_OPS_SQL, MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { runWrite } from '../writes/runWrite'
import { openTestLibrary, type TestLibrary } from './testLibrary'
import { startTestSyncServer } from './testSyncServer'
import { waitForQueue } from './waitForQueue'

let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

test('while online, waits for the whole queue or only for the given operations', async () => {
  const [first, second] = await runWrite(
    db,
    async (ctx) => {
      const op = { entity: 'item', entityId: newId(), op: 'upsert', payload: {} } as const
      return [await ctx.queue(op), await ctx.queue(op)]
    },
    [],
  )
  await waitForQueue(db) // Doesn't wait, because there is no connection.

  const server = await startTestSyncServer()
  let finishUpload = () => {}
  const slowUpload = new Promise<void>((resolve) => {
    finishUpload = resolve
  })
  await db.powersync.connect(server.connector(() => slowUpload))
  await expect.poll(() => db.powersync.currentStatus.connected).toBe(true)
  await waitForQueue(db, [])
  await waitForQueue(db, [newId()])

  const ended: string[] = []
  const waits = [
    waitForQueue(db, [first?.opId ?? '']).then(() => ended.push('first')),
    waitForQueue(db).then(() => ended.push('all')),
  ]
  const take = (opId = '') =>
    db.execute(
      Sql`DELETE FROM ${MAIN_QUEUE_SQL} WHERE id IN (SELECT entry FROM ${MAIN_OPS_SQL} WHERE op_id = ?)`,
      [opId],
    )
  await take(first?.opId)
  await expect.poll(() => ended).toEqual(['first'])
  await take(second?.opId)
  await Promise.all(waits)
  finishUpload()
  await server.stop()
})

test('copies the migration record of an older library without duplicating or overwriting rows', async () => {
  const older = await openTestLibrary()
  await older.execute(Sql`INSERT INTO client_state VALUES ('carried-from:x', 'theirs')`)
  await older.execute(Sql`INSERT INTO client_state VALUES ('pref_theme', 'dark')`)
  await older.execute(Sql`INSERT INTO carried_changes VALUES ('op1', 'x', 'then')`)
  await db.execute(Sql`INSERT INTO client_state VALUES ('carried-from:x', 'ours')`)

  await copyMigrationRecord(db, older)
  await copyMigrationRecord(db, older)
  expect(await db.getAll(Sql`SELECT op_id FROM carried_changes`)).toEqual([{ op_id: 'op1' }])
  const states = Sql`SELECT value FROM client_state WHERE name IN ('carried-from:x', 'pref_theme')`
  expect(await db.getAll(states)).toEqual([{ value: 'ours' }])

  await older.execute(Sql`DROP TABLE carried_changes`)
  await copyMigrationRecord(db, older)
  await older.close()
})
