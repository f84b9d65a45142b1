import { eventFromRead, eventWithSeriesRead } from '@fendles/client/reads/events/eventReads'
import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import { readOnce } from '@fendles/client/reads/makeRead'
import { unpackRows } from '@fendles/client/reads/packedRead'
import { createEvent } from '@fendles/client/writes/events/createEvent'
import { deleteEvent } from '@fendles/client/writes/events/deleteEvent'
import { undoSeriesChange } from '@fendles/client/writes/events/undoSeriesChange'
import { updateEvent } from '@fendles/client/writes/events/updateEvent'
import {
  hideOccurrence,
  updateEventOccurrence,
} from '@fendles/client/writes/events/updateEventOccurrence'
import { updateSeries } from '@fendles/client/writes/events/updateSeries'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { occurrencesInRange } from '@fendles/core/events/repeats/occurrencesInRange'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestServer } from './testServer'
import { waitForSync } from './testSync'

let server: TestServer
let phone: TestDevice
let tablet: TestDevice
let choir: ThingId
beforeAll(async () => {
  server = await startTestServer()
  const anna = await server.person('anna')
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
  for (const device of [phone, tablet]) device.connect()
})
afterAll(async () => {
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

const zone = 'Europe/Lisbon'
const at = (day: number, hour: number) => ({
  startsAt: `2026-05-${String(day).padStart(2, '0')}T${hour}:00:00Z`,
  endsAt: `2026-05-${String(day).padStart(2, '0')}T${hour + 1}:00:00Z`,
  allDay: false,
  timezone: zone,
})
const on = (day: number) => ({
  seriesId: choir,
  occurrenceStart: `2026-05-${String(day).padStart(2, '0')}T19:00:00`,
})

/** A series on four Mondays at 7 pm in Lisbon, which is 18:00 UTC. */
beforeEach(async () => {
  choir = newId()
  await phone.write(({ queue }: WriteContext) =>
    queue({
      entity: 'entity',
      entityId: choir,
      op: 'upsert',
      payload: {
        name: 'Choir',
        kind: 'event',
        ...at(4, 18),
        repeatRule: 'RRULE:FREQ=WEEKLY;COUNT=4',
      },
    }),
  )
  for (const device of [phone, tablet])
    await expect.poll(() => occurrencesOn(device)).toHaveLength(4)
})

/**
 * The occurrences of the series in May, and in the days just before and after. "11T18 Choir" begins
 * on 11 May at 18:00 UTC.
 */
async function occurrencesOn({ db }: TestDevice): Promise<string[]> {
  const may = { from: '2026-05-01', to: '2026-05-31' }
  const rows = unpackRows(await readOnce(db, eventsInRangeRead(may))).map(eventFromRead)
  const occurrences = occurrencesInRange({
    rows: rows.filter(({ id, occurrenceOf }) => id === choir || occurrenceOf === choir),
    fromDay: may.from,
    toDay: may.to,
  })
  return occurrences.map(({ row, startsAt }) => `${startsAt.slice(8, 13)} ${row.name}`)
}

async function settled() {
  await waitForSync(server, phone, tablet)
  return occurrencesOn(phone)
}

test('changes to single occurrences are kept when another device moves the series', async () => {
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(updateEventOccurrence, { ref: on(11), changes: { name: 'Concert' } })
  await phone.write(updateSeries, { ref: on(4), changes: { times: at(5, 20), name: 'Singing' } })
  await tablet.write(updateEventOccurrence, { ref: on(11), changes: { times: at(13, 10) } })
  await tablet.write(updateEventOccurrence, { ref: on(18), changes: { name: 'Gala' } })
  await tablet.write(hideOccurrence, on(25))

  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  expect(await settled()).toEqual(['05T20 Singing', '13T10 Concert', '19T20 Gala'])
})

test('the third occurrence keeps its change when another device moves the series', async () => {
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(updateSeries, { ref: on(4), changes: { times: at(11, 18) } })
  // On the phone, this is now the second occurrence.
  await phone.write(updateEventOccurrence, { ref: on(18), changes: { name: 'Concert' } })
  await tablet.write(updateEventOccurrence, { ref: on(18), changes: { name: 'Gala' } })
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  expect(await settled()).toEqual(['11T18 Choir', '18T18 Concert', '25T18 Gala', '01T18 Choir'])
})

test('keeps both changes if two devices change different things about an occurrence', async () => {
  await tablet.disconnect()
  await phone.write(updateEventOccurrence, { ref: on(11), changes: { name: 'Concert' } })
  await expect.poll(phone.unsent).toEqual([])
  await tablet.write(updateEventOccurrence, { ref: on(11), changes: { times: at(13, 10) } })
  tablet.connect()
  expect(await settled()).toEqual(['04T18 Choir', '13T10 Concert', '18T18 Choir', '25T18 Choir'])
  await phone.write(updateSeries, { ref: on(4), changes: { name: 'Singing', times: at(4, 20) } })
  const left = ['04T20 Singing', '13T10 Concert', '18T20 Singing', '25T20 Singing']
  expect(await settled()).toEqual(left)
})

test.each([
  ['the series is sent first', () => [phone, tablet]],
  ['the occurrence is sent first', () => [tablet, phone]],
])(
  'an occurrence isn’t duplicated if one device moves it and another moves its series (%s)',
  async (_, order) => {
    await Promise.all([phone.disconnect(), tablet.disconnect()])
    await phone.write(updateSeries, { ref: on(4), changes: { times: at(4, 20) } })
    const moved = { ...on(11), occurrenceStart: '2026-05-11T21:00:00' }
    await phone.write(updateEventOccurrence, { ref: moved, changes: { name: 'Concert' } })
    await tablet.write(updateEventOccurrence, { ref: on(11), changes: { times: at(13, 10) } })
    for (const device of order()) {
      device.connect()
      await expect.poll(device.unsent).toEqual([])
    }
    expect(await settled()).toEqual(['04T20 Choir', '13T10 Concert', '18T20 Choir', '25T20 Choir'])
  },
)

test('undoing a change to a series restores its occurrences on every device', async () => {
  await phone.write(updateEventOccurrence, {
    ref: on(11),
    changes: { name: 'Concert', times: at(12, 10) },
  })
  const before = await settled()
  const changes = { name: 'Gala', times: at(13, 11) }
  const { undo } = await phone.write(updateSeries, { ref: on(11), changes })
  const onPhone = await occurrencesOn(phone)
  expect(onPhone).toEqual(['06T11 Gala', '13T11 Gala', '20T11 Gala', '27T11 Gala'])
  expect(await settled()).toEqual(onPhone)
  await phone.write(undoSeriesChange, undo)
  expect(await occurrencesOn(phone)).toEqual(before)
  expect(await settled()).toEqual(before)
})

test('a change sent late doesn’t bring back an occurrence of a deleted series', async () => {
  await tablet.disconnect()
  await tablet.write(updateEventOccurrence, { ref: on(18), changes: { name: 'Gala' } })
  await phone.write(updateEventOccurrence, { ref: on(11), changes: { name: 'Concert' } })
  await phone.write(deleteEvent, { eventId: choir })
  expect(await occurrencesOn(phone)).toEqual([])
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  expect(await settled()).toEqual([])
})

test.each([
  ['the delete is sent first', () => [phone, tablet]],
  ['the change is sent first', () => [tablet, phone]],
])('an event that is changed after another device deleted it isn’t lost (%s)', async (_, order) => {
  const eventId = await phone.write(createEvent, { name: 'Lunch', times: at(6, 12) })
  await settled()
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(deleteEvent, { eventId })
  await tablet.write(updateEvent, { eventId, changes: { name: 'Late lunch' } })
  for (const device of order()) {
    device.connect()
    await expect.poll(device.unsent).toEqual([])
  }
  await settled()
  const sql = Sql`SELECT name, deleted_at AS gone FROM entities WHERE id = ?`
  expect(await phone.db.get(sql, [eventId])).toEqual({ name: 'Late lunch', gone: null })
})

test('an occurrence open on one device is still found after another moves the series', async () => {
  const occurrencesOfChoir = async () => {
    const rows = (await readOnce(tablet.db, eventWithSeriesRead(choir))).map(eventFromRead)
    return occurrencesInRange({ rows, fromDay: '2026-05-01', toDay: '2026-06-30' })
  }
  const opened = (await occurrencesOfChoir()).find(({ startsAt }) =>
    startsAt.startsWith('2026-05-11'),
  )
  await phone.write(updateSeries, { ref: on(4), changes: { times: at(12, 20) } })
  await settled()
  const found = (await occurrencesOfChoir()).find(({ id }) => id === opened?.id)
  expect(found?.startsAt).toBe('2026-05-19T20:00:00.000Z')
})
