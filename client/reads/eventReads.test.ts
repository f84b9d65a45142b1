import { idFrom } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { addRows, GONE, rowTimes, thingFilingRow, thingRow } from '../database/testRows'
import {
  eventDateRowsRead,
  eventFromRead,
  eventSeriesInWindowRead,
  eventsInWindowRead,
} from './eventReads'
import { type Read, readOnce } from './makeRead'

const MAY = { from: '2026-05-01T00:00:00.000Z', to: '2026-06-01T00:00:00.000Z' }
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const event = (
    id: string,
    starts_at: string | null,
    ends_at: string | null = null,
    row: Partial<NewRow<typeof things>> = {},
  ) => thingRow({ id, kind: 'event', starts_at, ends_at, ...row })
  const time = (day: string) => `2026-${day}T00:00:00.000000Z`
  const weekly = { repeat_rule: 'FREQ=WEEKLY' }
  await addRows(db, things, [
    event('at the start', time('05-01')),
    event('at the end', time('06-01')),
    event('into the month', time('04-01'), time('05-01'), { venue_entity_id: idFrom('hall') }),
    event('before the month', time('04-01'), time('04-30')),
    event('deleted', time('05-01'), null, GONE),
    event('no time', null),
    event('moved date', time('05-09'), null, {
      occurrence_of: idFrom('weekly'),
      occurrence_start: '2026-05-08',
      overridden: ['startsAt'],
    }),
    event('hidden date', null, null, { occurrence_of: idFrom('weekly'), hidden_in_fendles: true }),
    event('weekly', time('01-02'), null, { ...weekly, all_day: true }),
    event('a day later', time('06-01'), null, weekly),
    event('ended', time('01-01'), null, { ...weekly, repeat_until: time('04-30') }),
    event('ends in May', time('01-01'), null, { ...weekly, repeat_until: time('05-01') }),
    event('next month', time('06-02'), null, weekly),
    thingRow({ id: 'hall', kind: 'place', name: 'Town hall' }),
  ])
  await addRows(db, thingFilings, [
    thingFilingRow('into the month', 'later', { created_at: '2026-02-02' }),
    thingFilingRow('into the month', 'first', { created_at: '2026-02-01' }),
  ])
  const record = { connection_id: 'phone', local_id: 'into the month', local_table: 'entities' }
  await addRows(db, synced_records, [
    { id: 'own', origin: 'fendles', ...record, ...rowTimes },
    { id: 'calendar', origin: 'provider', read_only: true, ...record, ...rowTimes },
  ])
})
afterAll(() => db.close())

const idsOf = async (read: Read<{ id: string }>) =>
  (await readOnce(db, read)).map(({ id }) => id).sort()

test('a month takes what reaches into it', async () => {
  expect(await idsOf(eventsInWindowRead(MAY))).toEqual([
    'at the start',
    'into the month',
    'moved date',
  ])
  expect(await idsOf(eventSeriesInWindowRead(MAY))).toEqual([
    'a day later',
    'ends in May',
    'weekly',
  ])
  expect(await idsOf(eventDateRowsRead(['weekly', 'ended']))).toEqual(['hidden date', 'moved date'])
})

test('an event comes with its place, its fendle and its calendar', async () => {
  const events = (await readOnce(db, eventsInWindowRead(MAY))).map(eventFromRead)
  expect(events.find(({ id }) => id === 'into the month')).toMatchObject({
    allDay: false,
    overridden: [],
    fendleId: 'first',
    placeName: 'Town hall',
    linkId: 'calendar',
    linkReadOnly: true,
  })
  expect(events.find(({ id }) => id === 'moved date')?.overridden).toEqual(['startsAt'])
})
