import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { wrapPowerSyncDatabase } from './powersyncDatabase'
import { openTestLibrary } from './testLibrary'

test('returns bytes as a Uint8Array, even on phones', async () => {
  const { powersync, close } = await openTestLibrary()
  const phoneRow = () => ({ id: 'n', state: new Uint8Array([1, 2]).buffer })
  vi.spyOn(powersync, 'getAll').mockImplementation(async () => [phoneRow()])
  vi.spyOn(powersync, 'getOptional').mockImplementation(async () => phoneRow())
  const db = wrapPowerSyncDatabase(powersync, { fileName: 'phone.db' })
  const row = { id: 'n', state: new Uint8Array([1, 2]) }
  expect([await db.get(Sql``), ...(await db.getAll(Sql``))]).toEqual([row, row])
  await close()
})

test('finishes writes before closing the file', async () => {
  const db = await openTestLibrary()
  const closing = vi.spyOn(db.powersync, 'close')
  const writing = db.writeTransaction(async (tx) => {
    await tx.get(Sql`SELECT 1`)
    expect(closing).not.toHaveBeenCalled()
  })
  await db.close()
  await writing
})
