import { createEvent } from '@fendles/client/writes/events/createEvent'
import { deleteEvent, restoreEvent } from '@fendles/client/writes/events/deleteEvent'
import { updateEvent } from '@fendles/client/writes/events/updateEvent'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { savePlace } from '@fendles/client/writes/things/places'
import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { expect, test } from 'vitest'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer } from './testServer'

test('an event is the same on every device, whatever one of them does with it', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const fendleId = accountRows(server.context.db, anna.userId).where(fendles, 'TRUE')[0]?.id ?? ''
  const phone = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  for (const device of [phone, tablet]) device.connect()
  await phone.db.powersync.waitForFirstSync()

  const noteId = newId()
  const startsAt = '2026-05-01T18:00:00.000Z'
  const times = { startsAt, endsAt: null, allDay: false, timezone: 'Europe/Berlin' }
  await phone.write(makeNote, { id: noteId, content: 'Party' })
  const placeId = await phone.write(savePlace, { name: 'The lake' })
  const event = { name: 'Party', times, fendleId, noteId }
  const eventId = await phone.write(createEvent, event)
  const shared = async () => {
    const here = await eventsOf(phone)
    await expect.poll(() => eventsOf(tablet)).toEqual(here)
    await expect.poll(phone.unsent).toEqual([])
    // The server's rows lie over the phone's own by now.
    expect(await eventsOf(phone)).toEqual(here)
    return here
  }
  const isThere = { fendles: 1, notes: 1, starts_at: '2026-05-01T18:00:00.000000Z' }
  expect(await shared()).toMatchObject([{ name: 'Party', ...isThere, venue_entity_id: null }])

  const changes = { name: 'Summer party', placeId }
  await phone.write(updateEvent, { eventId, changes })
  const changed = await shared()
  expect(changed).toMatchObject([{ name: 'Summer party', ...isThere, venue_entity_id: placeId }])
  await phone.write(deleteEvent, { eventId })
  expect(await shared()).toEqual([])
  await phone.write(restoreEvent, eventId)
  expect(await shared()).toEqual(changed)

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

function eventsOf({ db }: TestDevice) {
  const count = (table: string) =>
    `(SELECT count(*) FROM ${table} r WHERE r.entity_id = e.id AND r.deleted_at IS NULL)`
  return db.getAll(
    `SELECT id, name, starts_at, ends_at, all_day, timezone, venue_entity_id, attributes,
      ${count('entity_categories')} AS fendles, ${count('item_entities')} AS notes
    FROM entities e WHERE kind = 'event' AND deleted_at IS NULL ORDER BY id`,
  )
}
