import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { wrapPowerSyncDatabase } from './powersyncDatabase'
import { openTestLibrary } from './testLibrary'

test('bytes come as an array, also from phones', async () => {
  const { powersync, close } = await openTestLibrary()
  const phoneRow = () => ({ id: 'n', state: new Uint8Array([1, 2]).buffer })
  vi.spyOn(powersync, 'getAll').mockImplementation(async () => [phoneRow()])
  vi.spyOn(powersync, 'getOptional').mockImplementation(async () => phoneRow())
  const db = wrapPowerSyncDatabase(powersync, { fileName: 'phone.db' })
  const row = { id: 'n', state: new Uint8Array([1, 2]) }
  expect([await db.get(Sql``), ...(await db.getAll(Sql``))]).toEqual([row, row])
  await close()
})
