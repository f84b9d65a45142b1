import { eventFieldsOf } from '@fendles/core/events/eventFields'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { newId } from '@fendles/core/ids/recordId'
import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { fendles, thingFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, rowTimes, thingFilingRow, thingRow } from '../../database/testRows'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { deleteEvent, restoreEvent } from './deleteEvent'
import { storedOccurrencesOf } from './storedOccurrences'
import { undoSeriesChange } from './undoSeriesChange'
import { hideOccurrence, unhideOccurrence, updateEventOccurrence } from './updateEventOccurrence'
import { updateSeries } from './updateSeries'

const [choir, home, trips] = [newId(), newId(), newId()]
const zone = 'Europe/Lisbon'

/** Mondays at 7 pm, starting on 4 May. */
const weekly = {
  kind: 'event',
  name: 'Choir',
  starts_at: '2026-05-04T18:00:00.000000Z',
  ends_at: '2026-05-04T19:00:00.000000Z',
  timezone: zone,
  repeat_rule: 'RRULE:FREQ=WEEKLY;COUNT=4',
  repeat_until: '2026-05-25T19:00:00.000000Z',
}
const occurrenceOn = (day: string, clock = '19:00') => ({
  seriesId: choir,
  occurrenceStart: `${day}T${clock}:00`,
})
const may11 = occurrenceOn('2026-05-11')
const may18 = occurrenceOn('2026-05-18')
const timesOn = (day: string, hour: number, hours = 1): EventTimes => ({
  startsAt: `${day}T${hour}:00:00.000Z`,
  endsAt: `${day}T${hour + hours}:00:00.000Z`,
  allDay: false,
  timezone: zone,
})

let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(db, things, [thingRow({ ...weekly, id: choir })])
  await addRows(db, fendles, [fendleRow({ id: home })])
  await addRows(db, thingFilings, [thingFilingRow(choir, home)])
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function sent() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => op.payload)
}

/**
 * The occurrences that have their own rows. For each: original start in local time, name, current
 * start in UTC, and what differs from the series.
 */
async function stored() {
  const rows = (await storedOccurrencesOf(db, choir)).map(eventFieldsOf)
  const facts = rows.map(({ occurrenceStart, name, startsAt, overridden, hiddenInFendles }) => [
    occurrenceStart?.slice(5, 13),
    name,
    startsAt?.slice(5, 13),
    hiddenInFendles ? 'hidden' : overridden.join(),
  ])
  return facts.sort()
}

const seriesStart = async () => {
  const row = await db.get<{ start: string; until: string | null; name: string }>(
    Sql`SELECT starts_at AS start, repeat_until AS until, name FROM entities WHERE id = ?`,
    [choir],
  )
  return row && [row.name, row.start.slice(5, 13), row.until?.slice(5, 13)]
}

test('undoing a change to one occurrence makes it follow the series again', async () => {
  const changes = { name: 'Concert', times: timesOn('2026-05-12', 10) }
  const { eventId, before } = await write(updateEventOccurrence, { ref: may11, changes })
  expect(await stored()).toEqual([['05-11T19', 'Concert', '05-12T10', 'name,startsAt,endsAt']])
  expect(await seriesStart()).toEqual(['Choir', '05-04T18', '05-25T19'])
  const [made, changed] = await sent()
  expect(made).toMatchObject({ name: 'Choir', overridden: [], occurrenceOf: choir })
  expect(changed).toMatchObject({ name: 'Concert', overridden: ['name', 'startsAt', 'endsAt'] })

  expect(await write(updateEventOccurrence, { ref: may11, changes: before })).toMatchObject({
    eventId,
  })
  expect(await stored()).toEqual([['05-11T19', 'Choir', '05-11T18', '']])
  await expect(
    write(updateEventOccurrence, { ref: occurrenceOn('2026-05-12'), changes }),
  ).rejects.toThrow('That date is not here.')
})

test('a hidden or deleted occurrence can be shown again', async () => {
  const [hidden, shown] = ['hidden', ''].map((state) => [['05-11T19', 'Choir', '05-11T18', state]])
  const eventId = await write(hideOccurrence, may11)
  expect(await stored()).toEqual(hidden)
  await write(unhideOccurrence, eventId)
  expect(await stored()).toEqual(shown)
  await write(deleteEvent, { eventId })
  expect(await stored()).toEqual(hidden)
  await write(restoreEvent, eventId)
  expect(await stored()).toEqual(shown)
})

test('moving a series doesn’t move occurrences that were moved on their own', async () => {
  await write(updateEventOccurrence, { ref: may11, changes: { name: 'Concert' } })
  const ownTimes = { times: timesOn('2026-05-20', 10) }
  await write(updateEventOccurrence, { ref: may18, changes: ownTimes })
  const before = [await stored(), await seriesStart()]
  const count = (await sent()).length

  const changes = { times: timesOn('2026-05-05', 20, 2), fendleId: trips }
  const ref = occurrenceOn('2026-05-04')
  const { undo } = await write(updateSeries, { ref, changes })
  expect(await seriesStart()).toEqual(['Choir', '05-05T20', '05-26T22'])
  expect(await stored()).toEqual([
    ['05-12T21', 'Concert', '05-12T20', 'name'],
    ['05-19T21', 'Choir', '05-20T10', 'startsAt,endsAt'],
  ])
  // Only the series and the fendles are sent. The server works out which occurrences follow.
  expect((await sent()).slice(count)).toHaveLength(2)

  await write(undoSeriesChange, undo)
  expect([await stored(), await seriesStart()]).toEqual(before)
  expect((await sent()).slice(count)).toHaveLength(4)
})

test('editing a whole series from a moved occurrence also changes that occurrence', async () => {
  const moved = { name: 'Concert', times: timesOn('2026-05-12', 10), fendleId: trips }
  await write(updateEventOccurrence, { ref: may11, changes: moved })
  const before = [await stored(), await seriesStart()]

  const later = { name: 'Gala', times: timesOn('2026-05-12', 11), fendleId: home }
  const { after, undo } = await write(updateSeries, { ref: may11, changes: later })
  expect(after).toMatchObject(later)
  expect(await seriesStart()).toEqual(['Gala', '05-04T11', '05-25T12'])
  expect(await stored()).toEqual([['05-11T12', 'Gala', '05-12T11', 'startsAt,endsAt']])
  const filings = () =>
    db.getAll(Sql`SELECT id FROM entity_categories WHERE deleted_at IS NULL ORDER BY category_id`)
  expect(await filings()).toEqual([{ id: `${choir}/${home}` }])

  await write(undoSeriesChange, undo)
  expect([await stored(), await seriesStart()]).toEqual(before)
  expect(await filings()).toHaveLength(2)
})

test('undoing a series rename restores an occurrence’s own name, even after a move', async () => {
  await write(updateEventOccurrence, { ref: may11, changes: { name: 'Concert' } })
  const { undo } = await write(updateSeries, { ref: may11, changes: { name: 'Gala' } })
  const changes = { times: timesOn('2026-05-12', 18) }
  await write(updateSeries, { ref: may11, changes })
  await write(undoSeriesChange, undo)
  expect(await stored()).toEqual([['05-12T19', 'Concert', '05-12T18', 'name']])
})

test('undoing a move doesn’t send the name, because another device may have changed it', async () => {
  const changes = { name: 'Concert', times: timesOn('2026-05-12', 10) }
  await write(updateEventOccurrence, { ref: may11, changes })
  const before = await stored()
  const moved = { times: timesOn('2026-05-12', 12) }
  const { undo } = await write(updateSeries, { ref: may11, changes: moved })
  await write(undoSeriesChange, undo)
  expect(await stored()).toEqual(before)
  const last = (await sent()).at(-1)
  expect(last).toMatchObject({ startsAt: '2026-05-12T10:00:00.000000Z' })
  expect(last).not.toHaveProperty('name')
})

test.each([
  ['another day', timesOn('2026-05-17', 10), '05-10T18', '05-31T19'],
  ['another hour', timesOn('2026-05-14', 16), '05-04T16', '05-25T17'],
  ['another day and hour', timesOn('2026-05-12', 16), '05-05T16', '05-26T17'],
])(
  'from an occurrence that was moved on its own, a whole series only gets %s',
  async (_what, times, start, until) => {
    const ownTimes = { times: timesOn('2026-05-14', 10) }
    await write(updateEventOccurrence, { ref: may11, changes: ownTimes })
    await write(updateSeries, { ref: may11, changes: { times } })
    expect(await seriesStart()).toEqual(['Choir', start, until])
    const [moved] = await stored()
    expect(moved?.[2]).toBe(times.startsAt?.slice(5, 13))
  },
)

test('a new name or length entered on a moved occurrence doesn’t move its series', async () => {
  const times = timesOn('2026-05-12', 10)
  await write(updateEventOccurrence, { ref: may11, changes: { times } })
  await write(updateSeries, { ref: may11, changes: { name: 'Gala', times } })
  expect(await seriesStart()).toEqual(['Gala', '05-04T18', '05-25T19'])
  const longer = { times: timesOn('2026-05-12', 10, 3) }
  await write(updateSeries, { ref: may11, changes: longer })
  expect(await seriesStart()).toEqual(['Gala', '05-04T18', '05-25T21'])
})

test.each([
  ['ends on a set date', 'FREQ=WEEKLY;UNTIL=20260601T000000Z', '2026-05-04', 20],
  ['names its own days', 'FREQ=WEEKLY;BYDAY=MO', '2026-05-05', 18],
  ['has dates taken out or added', 'FREQ=WEEKLY\nEXDATE:20260511T190000', '2026-05-04', 20],
])('a series that %s can be renamed, but not moved', async (reason, rule, day, hour) => {
  await db.execute(Sql`UPDATE entities SET repeat_rule = ? WHERE id = ?`, [`RRULE:${rule}`, choir])
  const ref = occurrenceOn('2026-05-04')
  const moving = write(updateSeries, { ref, changes: { times: timesOn(day, hour) } })
  await expect(moving).rejects.toThrow(reason)
  await write(updateSeries, { ref, changes: { name: 'Gala', times: timesOn('2026-05-04', 18) } })
  expect((await seriesStart())?.slice(0, 2)).toEqual(['Gala', '05-04T18'])
})

test('an event without a time zone, moved to 20:00 in Tokyo, is at 20:00 everywhere', async () => {
  await db.execute(Sql`UPDATE entities SET timezone = NULL WHERE id = ?`, [choir])
  const inTokyo = { startsAt: '2026-05-11T11:00:00Z', endsAt: '2026-05-11T12:00:00Z' }
  const times = { ...inTokyo, allDay: false, timezone: 'Asia/Tokyo' }
  const ref = occurrenceOn('2026-05-11', '18:00')
  const { before } = await write(updateEventOccurrence, { ref, changes: { times } })
  expect(await stored()).toEqual([['05-11T18', 'Choir', '05-11T20', 'startsAt,endsAt']])
  await write(updateEventOccurrence, { ref, changes: before })
  expect(await stored()).toEqual([['05-11T18', 'Choir', '05-11T18', '']])

  await write(updateSeries, { ref, changes: { times } })
  expect(await stored()).toEqual([['05-11T20', 'Choir', '05-11T20', '']])
})

test('deleting or restoring a repeating event includes its occurrences', async () => {
  await write(updateEventOccurrence, { ref: may11, changes: { name: 'Concert', fendleId: trips } })
  const filings = () => db.getAll(Sql`SELECT id FROM entity_categories WHERE deleted_at IS NULL`)
  const before = [await stored(), await filings()]
  await write(deleteEvent, { eventId: choir })
  expect([await stored(), await filings()]).toEqual([[], []])
  await write(restoreEvent, choir)
  expect([await stored(), await filings()]).toEqual(before)
})

test('occurrences in a read-only calendar can be put on a fendle, but not changed', async () => {
  const [connection_id, id] = [newId(), newId()]
  const kind = { kind: 'device', provider: 'apple_calendar' }
  await addRows(db, connections, [{ id: connection_id, ...kind, ...rowTimes }])
  const link = { connection_id, local_table: 'entities', local_id: choir, read_only: true }
  await addRows(db, synced_records, [{ id, ...link, ...rowTimes }])
  const changes = { name: 'Gala' }
  for (const refused of [
    write(updateEventOccurrence, { ref: may11, changes }),
    write(updateSeries, { ref: may11, changes }),
    write(hideOccurrence, may11),
  ]) {
    await expect(refused).rejects.toThrow('in a calendar you can see but not change.')
  }
  expect(await stored()).toEqual([])
  const change = { ref: may11, changes: { fendleId: trips } }
  const { eventId } = await write(updateEventOccurrence, change)
  await expect(write(deleteEvent, { eventId })).rejects.toThrow('you can see but not change.')
})
