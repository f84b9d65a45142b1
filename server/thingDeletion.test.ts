import { linkRow, noteRow, thingFilingRow, thingRow } from '@fendles/client/database/testRows'
import { deleteSavedThing, restoreSavedThing } from '@fendles/client/writes/things/deleteSavedThing'
import { newId } from '@fendles/core/ids/recordId'
import { fendles, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer } from './testServer'

test('restoring a deleted place also restores its links to notes, fendles and events on every device', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const rows = accountRows(server.context.db, anna.userId)
  const inbox = rows.where(fendles, Sql`TRUE`)[0]?.id ?? ''
  const [cafe, dinner, note] = [newId(), newId(), newId()]
  rows.insert(things, thingRow({ id: cafe, kind: 'place' }))
  rows.insert(things, thingRow({ id: dinner, kind: 'event', venue_entity_id: cafe }))
  rows.insert(notes, noteRow({ id: note, user_id: anna.userId }))
  rows.insert(thingLinks, linkRow(note, cafe))
  rows.insert(thingFilings, thingFilingRow(cafe, inbox))

  const phone = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  for (const device of [phone, tablet]) device.connect()
  const whole = [cafe, dinner, `${dinner} at ${cafe}`, `${note}/${cafe}`, `${cafe}/${inbox}`]
  for (const device of [phone, tablet]) {
    await expect.poll(() => live(device)).toEqual(whole.toSorted())
  }

  const deleted = await phone.write(deleteSavedThing, cafe)
  await expect.poll(() => live(tablet)).toEqual([dinner])
  await phone.write(restoreSavedThing, deleted)
  for (const device of [tablet, phone]) {
    await expect.poll(() => live(device)).toEqual(whole.toSorted())
  }

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

async function live({ db }: TestDevice): Promise<string[]> {
  const found = await db.getAll<{ id: string }>(
    Sql`SELECT id FROM entities WHERE deleted_at IS NULL
    UNION ALL SELECT event.id || ' at ' || place.id FROM entities event
      JOIN entities place ON place.id = event.venue_entity_id AND place.deleted_at IS NULL
    UNION ALL SELECT id FROM item_entities WHERE deleted_at IS NULL
    UNION ALL SELECT id FROM entity_categories WHERE deleted_at IS NULL`,
  )
  return found.map(({ id }) => id).toSorted()
}
