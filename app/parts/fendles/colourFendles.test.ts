import { addRows, fendleRow } from '@fendles/client/database/testRows'
import { openTestClient } from '@fendles/client/library/testClient'
import { planTopFendleColours } from '@fendles/client/writes/fendles/fendleColours'
import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { colourFendles } from './colourFendles'

test('colours fendles from other devices only after the first download is complete', async () => {
  const client = await openTestClient()
  const { db } = client
  const colour = async () =>
    (await db.get<{ color: string | null }>(Sql`SELECT color FROM categories`))?.color
  await addRows(db, fendles, [fendleRow({ id: newId() })])
  const stopEarly = colourFendles(client)
  // Wait as long as `colourFendles` would need to store a colour.
  await planTopFendleColours(db)
  await client.write(async () => {})
  expect(await colour()).toBeNull()
  stopEarly()

  const status = Object.create(db.powersync.currentStatus, { hasSynced: { value: true } })
  Object.defineProperty(db.powersync, 'currentStatus', { value: status, writable: true })
  const stop = colourFendles(client)
  await expect.poll(colour).toMatch(/^#/)
  stop()
  await client.close()
})
