import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { correctPlace, saveMapPlace } from '@fendles/client/writes/things/places'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer } from './testServer'
import { waitForSync } from './testSync'

test('merges a map place that two devices saved, and keeps it on the fendles of both', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const phone = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  const where = { googlePlaceId: 'cafe', lat: 3, lng: 4, formattedAddress: null }
  const save = async (device: TestDevice, name: string) => {
    const fendles = [await device.write(createFendle, { name, parentId: null })]
    return device.write(saveMapPlace, { ...where, name: 'Café Nord', fendles })
  }
  const placeId = await save(phone, 'Trips')
  await phone.write(correctPlace, { placeId, name: 'Our café' })
  await save(tablet, 'Cakes')
  for (const device of [phone, tablet]) {
    device.connect()
    await expect.poll(device.unsent).toEqual([])
  }
  await waitForSync(server, phone, tablet)
  const placesSql = Sql`SELECT name, (SELECT count(*) FROM entity_categories
    WHERE entity_id = entities.id AND deleted_at IS NULL) AS fendles FROM entities`
  expect(await tablet.db.getAll(placesSql)).toEqual([{ name: 'Our café', fendles: 2 }])

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})
