import { createEvent } from '@fendles/client/writes/events/createEvent'
import { deleteEvent, restoreEvent } from '@fendles/client/writes/events/deleteEvent'
import { updateEvent } from '@fendles/client/writes/events/updateEvent'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { savePlace } from '@fendles/client/writes/things/places'
import { patchThingAttributes } from '@fendles/client/writes/things/thingDetails'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer } from './testServer'
import { waitForSync } from './testSync'

test('syncs every change of an event to the other devices', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const fendleId =
    accountRows(server.context.db, anna.userId).where(fendles, Sql`TRUE`)[0]?.id ?? idFrom('')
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
  const syncedEvents = async () => {
    const events = await eventsOf(phone)
    await waitForSync(server, phone, tablet)
    // By now, the phone's rows have been replaced by those from the server.
    expect(await eventsOf(phone)).toEqual(events)
    return events
  }
  const unchanged = { fendles: 1, notes: 1, starts_at: '2026-05-01T18:00:00.000000Z' }
  expect(await syncedEvents()).toMatchObject([
    { name: 'Party', ...unchanged, venue_entity_id: null },
  ])

  const changes = { name: 'Summer party', placeId }
  await phone.write(updateEvent, { eventId, changes })
  const changed = await syncedEvents()
  expect(changed).toMatchObject([{ name: 'Summer party', ...unchanged, venue_entity_id: placeId }])
  await phone.write(deleteEvent, { eventId })
  expect(await syncedEvents()).toEqual([])
  await phone.write(restoreEvent, eventId)
  expect(await syncedEvents()).toEqual(changed)

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

test('merges changes that two offline devices made to an event, and keeps the event on one fendle', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const phone = await openTestDevice(server, anna, 'phone-apart')
  const tablet = await openTestDevice(server, anna, 'tablet-apart')
  const syncBoth = async () => {
    for (const device of [phone, tablet]) {
      device.connect()
      await expect.poll(device.unsent).toEqual([])
    }
    await waitForSync(server, phone, tablet)
    for (const device of [phone, tablet]) await device.disconnect()
  }
  const [home, trips, work, gone] = [newId(), newId(), newId(), newId()]
  for (const id of [home, trips, work, gone]) {
    await phone.write(createFendle, { id, name: id, parentId: null })
  }
  const times = {
    startsAt: '2026-05-01T18:00:00.000Z',
    endsAt: null,
    allDay: false,
    timezone: null,
  }
  const party = { name: 'Party', times, fendleId: home, location: 'The lake' }
  const eventId = await phone.write(createEvent, party)
  await syncBoth()

  await phone.write(updateEvent, { eventId, changes: { fendleId: trips } })
  await tablet.write(updateEvent, { eventId, changes: { fendleId: work } })
  await syncBoth()
  expect(await fendlesOf(phone, eventId)).toEqual([work])

  await tablet.write(updateEvent, { eventId, changes: { fendleId: gone } })
  await phone.write(deleteFendle, gone)
  await syncBoth()
  expect(await fendlesOf(phone, eventId)).toEqual([work])

  const withTicket = (attributes: object) => ({ ...attributes, ticket: 'A1' })
  await phone.write(patchThingAttributes, { thingId: eventId, edit: withTicket })
  await tablet.write(updateEvent, { eventId, changes: { location: 'The café' } })
  await syncBoth()
  expect((await eventsOf(tablet))[0]?.attributes).toBe('{"venueName":"The café","ticket":"A1"}')

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

async function fendlesOf({ db }: TestDevice, eventId: string): Promise<unknown[]> {
  const rows = await db.getAll(
    Sql`SELECT category_id AS id FROM entity_categories WHERE entity_id = ? AND deleted_at IS NULL`,
    [eventId],
  )
  return rows.map(({ id }) => id)
}

function eventsOf({ db }: TestDevice) {
  const count = (table: string) =>
    Sql`(SELECT count(*) FROM ${quoteIdent(table)} r WHERE r.entity_id = e.id AND r.deleted_at IS NULL)`
  return db.getAll(
    Sql`SELECT id, name, starts_at, ends_at, all_day, timezone, venue_entity_id, attributes,
      ${count('entity_categories')} AS fendles, ${count('item_entities')} AS notes
    FROM entities e WHERE kind = 'event' AND deleted_at IS NULL ORDER BY id`,
  )
}
