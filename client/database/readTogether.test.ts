import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { wrapPowerSyncDatabase } from './powersyncDatabase'
import { readTogether } from './readTogether'
import { openTestLibrary } from './testLibrary'

test('simultaneous reads share a lock, and each gets its own result', async () => {
  const { powersync, close } = await openTestLibrary()
  const db = wrapPowerSyncDatabase(powersync, {
    fileName: 'library.db',
    statements: readTogether(powersync),
  })
  const readLock = vi.spyOn(powersync, 'readLock')
  const answers = await Promise.allSettled([
    db.getAll(Sql`SELECT 1 AS n`),
    db.getAll(Sql`SELECT * FROM missing`),
    db.get(Sql`SELECT ? AS n`, [2]),
  ])
  expect(answers).toMatchObject([
    { value: [{ n: 1 }] },
    { reason: { message: expect.stringContaining('no such table') } },
    { value: { n: 2 } },
  ])
  expect(readLock).toHaveBeenCalledTimes(1)

  // When `SELECT 3` returns, its lock is still held, so `SELECT 4` has to wait for the next lock.
  const later = db.get(Sql`SELECT 3 AS n`).then(() => db.get(Sql`SELECT 4 AS n`))
  expect(await later).toEqual({ n: 4 })

  readLock.mockRejectedValueOnce(new Error('The file is closed.'))
  const refused = await Promise.allSettled([db.get(Sql`SELECT 5`), db.getAll(Sql`SELECT 6`)])
  expect(refused.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(await db.get(Sql`SELECT 7 AS n`)).toEqual({ n: 7 })
  await close()
})
