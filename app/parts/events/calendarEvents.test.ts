import {
  addRows,
  fendleRow,
  GONE,
  linkRow,
  noteRow,
  rowTimes,
  thingFilingRow,
  thingRow,
} from '@fendles/client/database/testRows'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { idFrom } from '@fendles/core/ids/recordId'
import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { fendles, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { BERLIN, openTestCalendar, timed } from './testCalendar'

let { db, addEvents, readDays, readEvent } = {} as Awaited<ReturnType<typeof openTestCalendar>>

beforeEach(async () => {
  ;({ db, addEvents, readDays, readEvent } = await openTestCalendar())
})
afterEach(() => db.close())

const summaryOf = ({ name, startsAt }: CalendarEvent) => `${startsAt.slice(5, 16)} ${name}`

test('lists an event on each of its days in the person’s time zone', async () => {
  await addEvents(
    timed('party', '2026-05-04T21:00:00.000Z', '2026-05-04T23:00:00.000Z'),
    timed('until midnight', '2026-05-04T18:00:00.000Z', '2026-05-04T22:00:00.000Z'),
    // May 5 in Auckland.
    {
      id: 'holiday',
      starts_at: '2026-05-04T12:00:00.000Z',
      all_day: true,
      timezone: 'Pacific/Auckland',
    },
    { id: 'someday' },
    { id: 'deleted', starts_at: '2026-05-05T08:00:00.000Z', ...GONE },
  )
  const days = async (zone: string) => {
    const { byDay } = await readDays('2026-05-04', '2026-05-05', zone)
    return [...byDay].map(([day, events]) => [day, ...events.map(({ name }) => name)])
  }
  expect(await days(BERLIN)).toEqual([
    ['2026-05-04', 'until midnight', 'party'],
    ['2026-05-05', 'holiday', 'party'],
  ])
  expect(await days('America/Los_Angeles')).toEqual([
    ['2026-05-04', 'until midnight', 'party'],
    ['2026-05-05', 'holiday'],
  ])
})

test('keeps the local time of a series, except for moved and deleted occurrences', async () => {
  await addEvents(
    { ...timed('choir', '2026-03-16T18:00:00.000Z'), repeat_rule: 'FREQ=WEEKLY' },
    {
      ...timed('concert', '2026-03-31T17:00:00.000Z'),
      occurrence_of: idFrom('choir'),
      occurrence_start: '2026-03-30T19:00:00',
      overridden: ['name', 'startsAt'],
    },
    {
      ...timed('cancelled', '2026-04-06T17:00:00.000Z'),
      occurrence_of: idFrom('choir'),
      occurrence_start: '2026-04-06T19:00:00',
      hidden_in_fendles: true,
    },
  )
  const { events } = await readDays('2026-03-20', '2026-04-15')
  expect(events.map(summaryOf)).toEqual([
    '03-23T18:00 choir',
    '03-31T17:00 concert',
    '04-13T17:00 choir',
  ])
  expect(events.map(({ repeat }) => repeat?.hasRow)).toEqual([false, true, false])
  expect((await readDays('2026-03-30')).events).toEqual([])
})

test('an occurrence still belongs to its series after it was moved by months', async () => {
  await addEvents(
    {
      ...timed('choir', '2026-03-02T18:00:00.000Z'),
      repeat_rule: 'FREQ=WEEKLY;COUNT=2',
      repeat_until: '2026-03-09T18:00:00.000Z',
    },
    {
      ...timed('concert', '2026-08-01T17:00:00.000Z'),
      occurrence_of: idFrom('choir'),
      occurrence_start: '2026-03-09T19:00:00',
      overridden: ['startsAt'],
    },
  )
  const [concert] = (await readDays('2026-08-01')).events
  expect(concert?.repeat).toEqual({
    seriesId: 'choir',
    occurrenceStart: '2026-03-09T19:00:00',
    hasRow: true,
  })
})

test('reports a repeating event whose rule can’t be read, and shows the other events', async () => {
  await addEvents(
    { ...timed('riddle', '2026-05-04T10:00:00.000Z'), repeat_rule: 'FREQ=SOMETIMES' },
    timed('dinner', '2026-05-05T18:00:00.000Z'),
  )
  const { events, unreadable } = await readDays('2026-05-05')
  expect([events.map(({ name }) => name), unreadable]).toEqual([['dinner'], ['riddle']])
})

test('returns an event with its fendle, its place and the notes of its series', async () => {
  await addRows(db, fendles, [
    fendleRow({ id: 'music', color: 'viridian' }),
    fendleRow({ id: 'singing', parent_id: 'music' }),
  ])
  await addRows(db, things, [thingRow({ id: 'hall', kind: 'place', name: 'Town hall' })])
  const choir = { ...timed('choir', '2026-05-04T18:00:00.000Z'), repeat_rule: 'FREQ=WEEKLY' }
  await addEvents(
    { ...choir, venue_entity_id: 'hall' },
    // This occurrence has no place.
    {
      ...timed('concert', '2026-05-11T18:00:00.000Z'),
      occurrence_of: idFrom('choir'),
      occurrence_start: '2026-05-11T20:00:00',
    },
  )
  await addRows(db, thingFilings, [thingFilingRow('choir', 'singing')])
  await addRows(db, notes, [
    noteRow({ id: 'songs' }),
    noteRow({ id: 'dress' }),
    noteRow({ id: 'old', ...GONE }),
  ])
  await addRows(db, thingLinks, [
    linkRow('songs', 'choir'),
    linkRow('old', 'choir'),
    linkRow('songs', 'concert'),
    linkRow('dress', 'concert'),
  ])
  const { events } = await readDays('2026-05-04', '2026-05-11')
  expect(events).toMatchObject([
    {
      fendle: { id: 'singing', name: 'singing' },
      colour: '#026B63',
      placeName: 'Town hall',
      noteIds: ['songs'],
      from: null,
    },
    { fendle: { id: 'singing' }, placeName: null, noteIds: ['dress', 'songs'] },
  ])
})

test('shows events from a phone calendar in that calendar’s colour, and leaves out hidden calendars', async () => {
  const calendar = {
    name: 'Work',
    colour: '#123456',
    shown: true,
    readOnly: false,
    type: 'local',
    gone: false,
  }
  const settings = {
    ...defaultConnectionSettings(),
    calendars: {
      work: { ...calendar, readOnly: true },
      hidden: { ...calendar, shown: false },
      // Was shown until it disappeared from the phone.
      removed: { ...calendar, shown: false, gone: true, shownBeforeGone: true },
    },
  }
  const phone = { id: 'phone', kind: 'device', provider: 'apple_calendar', settings }
  await addRows(db, connections, [{ ...phone, ...rowTimes }])
  for (const id of Object.keys(settings.calendars)) {
    await addEvents(timed(id, '2026-05-04T10:00:00.000Z'))
    const record = { connection_id: 'phone', local_id: id, local_table: 'entities' }
    const link = { ...record, external_parent_id: id, origin: 'provider', ...rowTimes } as const
    await addRows(db, synced_records, [{ id: `link to ${id}`, ...link }])
  }
  const { events } = await readDays('2026-05-04')
  expect(events).toMatchObject([
    { name: 'removed', from: { detached: true, calendarGone: true, readOnly: false } },
    { name: 'work', colour: '#123456', from: { calendarName: 'Work', readOnly: true } },
  ])
})

test('finds an occurrence after its series has moved, unless it was deleted itself', async () => {
  const series = { ...timed('choir', '2026-05-04T17:00:00.000Z'), repeat_rule: 'FREQ=WEEKLY' }
  await addEvents(series)
  const [second] = (await readDays('2026-05-11')).events
  if (!second?.repeat) throw new Error('Choir should repeat.')
  const address = {
    eventId: second.repeat.seriesId,
    occurrenceId: second.id,
    at: second.repeat.occurrenceStart,
  }
  expect(await readEvent(address)).toEqual(second)

  await db.execute(Sql`UPDATE entities SET starts_at = '2026-05-27T17:00:00.000000Z'`)
  expect(await readEvent(address)).toMatchObject({ startsAt: '2026-06-03T17:00:00.000Z' })

  await addEvents({
    ...timed(second.id, '2026-06-03T17:00:00.000Z'),
    occurrence_of: idFrom('choir'),
    occurrence_start: '2026-06-03T19:00:00',
    hidden_in_fendles: true,
  })
  expect(await readEvent(address)).toBeNull()
  expect(await readEvent({ eventId: second.id })).toBeNull()
})

test('opens a series at its current or next occurrence, or the first if none is left', async () => {
  await addEvents({
    ...timed('choir', '2026-05-04T17:00:00.000Z', '2026-05-04T19:00:00.000Z'),
    repeat_rule: 'FREQ=WEEKLY;COUNT=3',
  })
  const openedAt = (now: string) => readEvent({ eventId: idFrom('choir') }, new Date(now))
  const [first, second] = ['2026-05-04T17:00:00.000Z', '2026-05-11T17:00:00.000Z']
  expect(await openedAt('2026-05-04T18:00:00Z')).toMatchObject({ startsAt: first })
  expect(await openedAt('2026-05-04T20:00:00Z')).toMatchObject({ startsAt: second })
  expect(await openedAt('2027-01-01T00:00:00Z')).toMatchObject({ startsAt: first })
})

test('skips deleted occurrences when it opens a series, even if the series is over', async () => {
  await addEvents(
    {
      ...timed('choir', '2026-05-04T17:00:00.000Z'),
      repeat_rule: 'FREQ=YEARLY;COUNT=2',
    },
    {
      ...timed('first', '2026-05-04T17:00:00.000Z'),
      occurrence_of: idFrom('choir'),
      occurrence_start: '2026-05-04T19:00:00',
      hidden_in_fendles: true,
    },
  )
  for (const now of ['2026-05-04T08:00:00Z', '2028-01-01T00:00:00Z']) {
    expect(await readEvent({ eventId: idFrom('choir') }, new Date(now))).toMatchObject({
      startsAt: '2027-05-04T17:00:00.000Z',
    })
  }
  await addEvents({
    ...timed('second', '2027-05-04T17:00:00.000Z'),
    occurrence_of: idFrom('choir'),
    occurrence_start: '2027-05-04T19:00:00',
    hidden_in_fendles: true,
  })
  expect(await readEvent({ eventId: idFrom('choir') })).toBeNull()
})

test('returns an event without a date', async () => {
  await addEvents({ id: 'someday' })
  expect(await readEvent({ eventId: idFrom('someday') })).toMatchObject({
    name: 'someday',
    startsAt: null,
  })
  expect(await readEvent({ eventId: idFrom('nothing') })).toBeNull()
})
