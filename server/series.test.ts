import { eventFromRead, eventWithSeriesRead } from '@fendles/client/reads/events/eventReads'
import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import { readOnce } from '@fendles/client/reads/makeRead'
import { unpackRows } from '@fendles/client/reads/packedRead'
import { hideDate, updateDate } from '@fendles/client/writes/events/changeDate'
import { createEvent } from '@fendles/client/writes/events/createEvent'
import { deleteEvent } from '@fendles/client/writes/events/deleteEvent'
import { undoSeriesChange } from '@fendles/client/writes/events/undoSeriesChange'
import { updateEvent } from '@fendles/client/writes/events/updateEvent'
import { updateSeries } from '@fendles/client/writes/events/updateSeries'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { eventDatesInRange } from '@fendles/core/events/repeats/eventDatesInRange'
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
const date = (day: number) => ({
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
  for (const device of [phone, tablet]) await expect.poll(() => datesOn(device)).toHaveLength(4)
})

/** The dates of the series in May, and in the days just before and after. */
async function datesOn({ db }: TestDevice): Promise<string[]> {
  const may = { from: '2026-05-01', to: '2026-05-31' }
  const rows = unpackRows(await readOnce(db, eventsInRangeRead(may))).map(eventFromRead)
  const dates = eventDatesInRange({
    rows: rows.filter(({ id, occurrenceOf }) => id === choir || occurrenceOf === choir),
    fromDay: may.from,
    toDay: may.to,
  })
  return dates.map(({ row, startsAt }) => `${startsAt.slice(8, 13)} ${row.name}`)
}

async function settled() {
  await waitForSync(server, phone, tablet)
  return datesOn(phone)
}

test('changes to single dates are kept when another device moves the whole series', async () => {
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(updateDate, { date: date(11), changes: { name: 'Concert' } })
  await phone.write(updateSeries, { date: date(4), changes: { times: at(5, 20), name: 'Singing' } })
  await tablet.write(updateDate, { date: date(11), changes: { times: at(13, 10) } })
  await tablet.write(updateDate, { date: date(18), changes: { name: 'Gala' } })
  await tablet.write(hideDate, date(25))

  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  expect(await settled()).toEqual(['05T20 Singing', '13T10 Concert', '19T20 Gala'])
})

test('a change to the third date stays on the third date when another device moves the series by a week', async () => {
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(updateSeries, { date: date(4), changes: { times: at(11, 18) } })
  // On the phone, this is now the second date.
  await phone.write(updateDate, { date: date(18), changes: { name: 'Concert' } })
  await tablet.write(updateDate, { date: date(18), changes: { name: 'Gala' } })
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  expect(await settled()).toEqual(['11T18 Choir', '18T18 Concert', '25T18 Gala', '01T18 Choir'])
})

test('keeps both changes if two devices change different things about a date', async () => {
  await tablet.disconnect()
  await phone.write(updateDate, { date: date(11), changes: { name: 'Concert' } })
  await expect.poll(phone.unsent).toEqual([])
  await tablet.write(updateDate, { date: date(11), changes: { times: at(13, 10) } })
  tablet.connect()
  expect(await settled()).toEqual(['04T18 Choir', '13T10 Concert', '18T18 Choir', '25T18 Choir'])
  await phone.write(updateSeries, { date: date(4), changes: { name: 'Singing', times: at(4, 20) } })
  const left = ['04T20 Singing', '13T10 Concert', '18T20 Singing', '25T20 Singing']
  expect(await settled()).toEqual(left)
})

test.each([
  ['the series is sent first', () => [phone, tablet]],
  ['the date is sent first', () => [tablet, phone]],
])(
  'a date isn’t duplicated if one device moves its series and another moves the date (%s)',
  async (_, order) => {
    await Promise.all([phone.disconnect(), tablet.disconnect()])
    await phone.write(updateSeries, { date: date(4), changes: { times: at(4, 20) } })
    const movedDate = { ...date(11), occurrenceStart: '2026-05-11T21:00:00' }
    await phone.write(updateDate, { date: movedDate, changes: { name: 'Concert' } })
    await tablet.write(updateDate, { date: date(11), changes: { times: at(13, 10) } })
    for (const device of order()) {
      device.connect()
      await expect.poll(device.unsent).toEqual([])
    }
    expect(await settled()).toEqual(['04T20 Choir', '13T10 Concert', '18T20 Choir', '25T20 Choir'])
  },
)

test('undoing a change of a series restores its dates on every device', async () => {
  await phone.write(updateDate, { date: date(11), changes: { name: 'Concert', times: at(12, 10) } })
  const before = await settled()
  const changes = { name: 'Gala', times: at(13, 11) }
  const { undo } = await phone.write(updateSeries, { date: date(11), changes })
  const onPhone = await datesOn(phone)
  expect(onPhone).toEqual(['05T11 Gala', '13T11 Gala', '19T11 Gala', '26T11 Gala'])
  expect(await settled()).toEqual(onPhone)
  await phone.write(undoSeriesChange, undo)
  expect(await datesOn(phone)).toEqual(before)
  expect(await settled()).toEqual(before)
})

test('a change that arrives late doesn’t bring back a date of a deleted series', async () => {
  await tablet.disconnect()
  await tablet.write(updateDate, { date: date(18), changes: { name: 'Gala' } })
  await phone.write(updateDate, { date: date(11), changes: { name: 'Concert' } })
  await phone.write(deleteEvent, { eventId: choir })
  expect(await datesOn(phone)).toEqual([])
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

test('a date that is open on one device is still found after another device has moved the series', async () => {
  const datesOfChoir = async () => {
    const rows = (await readOnce(tablet.db, eventWithSeriesRead(choir))).map(eventFromRead)
    return eventDatesInRange({ rows, fromDay: '2026-05-01', toDay: '2026-06-30' })
  }
  const opened = (await datesOfChoir()).find(({ startsAt }) => startsAt.startsWith('2026-05-11'))
  await phone.write(updateSeries, { date: date(4), changes: { times: at(12, 20) } })
  await settled()
  const found = (await datesOfChoir()).find(({ id }) => id === opened?.id)
  expect(found?.startsAt).toBe('2026-05-19T20:00:00.000Z')
})
