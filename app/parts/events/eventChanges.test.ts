import { restoreEvent } from '@fendles/client/writes/events/deleteEvent'
import { updateSeries } from '@fendles/client/writes/events/updateSeries'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { newId } from '@fendles/core/ids/recordId'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { changeEvent, type EventChanges, removeEvent } from './eventChanges'
import { BERLIN, openTestCalendar } from './testCalendar'

type Calendar = Awaited<ReturnType<typeof openTestCalendar>>

let calendar: Calendar
/** On Mondays at 19:00 in Berlin. */
const choir = {
  name: 'Choir',
  starts_at: '2026-05-04T17:00:00.000Z',
  ends_at: '2026-05-04T18:00:00.000Z',
  timezone: BERLIN,
  repeat_rule: 'FREQ=WEEKLY;COUNT=3',
}

beforeEach(async () => {
  calendar = await openTestCalendar()
  await calendar.addEvents({ id: newId(), ...choir })
})
afterEach(() => calendar.db.close())

const inMay = async () => (await calendar.readDays('2026-05-01', '2026-05-31')).events
const summaryOf = ({ name, startsAt }: CalendarEvent) => `${startsAt.slice(8, 16)} ${name}`
const occurrencesInMay = async () => (await inMay()).map(summaryOf)

async function eventOn(day: string): Promise<CalendarEvent> {
  const [event] = (await calendar.readDays(day)).events
  if (!event) throw new Error(`There is no event on ${day}.`)
  return event
}

const later = {
  startsAt: '2026-05-12T18:30:00.000Z',
  endsAt: '2026-05-12T20:00:00.000Z',
}

test.each([
  ['one occurrence', 'this', ['04T17:00 Choir', '12T18:30 Gala', '18T17:00 Choir']],
  ['all occurrences', 'all', ['05T18:30 Gala', '12T18:30 Gala', '19T18:30 Gala']],
] as const)(
  'changes %s of a repeating event, and undoes the change',
  async (_, scope, expected) => {
    const before = await occurrencesInMay()
    const event = await eventOn('2026-05-11')
    const changes = { name: 'Gala', when: later }
    const undo = await changeEvent(calendar, { event, changes, scope, zone: BERLIN })
    expect(await occurrencesInMay()).toEqual(expected)
    await undo?.()
    expect(await occurrencesInMay()).toEqual(before)
    const same = { event, changes: { name: 'Choir' }, scope, zone: BERLIN }
    expect(await changeEvent(calendar, same)).toBeNull()
  },
)

test.each([
  ['one occurrence', 'this'],
  ['all occurrences', 'all'],
] as const)('undoing a change to %s of a repeating event keeps later changes', async (_, scope) => {
  const change = async (changes: EventChanges) => {
    const event = await eventOn('2026-05-12').catch(() => eventOn('2026-05-11'))
    return changeEvent(calendar, { event, changes, scope, zone: BERLIN })
  }
  const undo = await change({ name: 'Gala', when: later })
  const undoName = await change({ name: 'Concert' })
  await undo?.()
  expect(await eventOn('2026-05-11')).toMatchObject({ name: 'Concert' })
  await change({ name: 'Recital' })
  await expect(undoName?.()).rejects.toThrow('changed since')
  expect(await eventOn('2026-05-11')).toMatchObject({ name: 'Recital' })
})

test('undoes a change to one occurrence after the series has moved', async () => {
  const event = await eventOn('2026-05-11')
  const change = { event, changes: { name: 'Gala' }, scope: 'this', zone: BERLIN } as const
  const undo = await changeEvent(calendar, change)
  const { repeat: first } = await eventOn('2026-05-04')
  if (!first) throw new Error('Choir should repeat.')
  const times = {
    startsAt: '2026-05-11T17:00:00.000Z',
    endsAt: null,
    allDay: false,
    timezone: BERLIN,
  }
  await calendar.write(updateSeries, { ref: first, changes: { times } })
  expect(await occurrencesInMay()).toEqual(['11T17:00 Choir', '18T17:00 Gala', '25T17:00 Choir'])
  await undo?.()
  expect(await occurrencesInMay()).toEqual(['11T17:00 Choir', '18T17:00 Choir', '25T17:00 Choir'])
})

test.each([
  ['one occurrence', 'this', ['04T17:00 Choir', '18T17:00 Choir']],
  ['all occurrences', 'all', []],
] as const)('deletes and restores %s of a repeating event', async (_, scope, left) => {
  const before = await occurrencesInMay()
  const event = await eventOn('2026-05-11')
  const deletedId = await removeEvent(calendar, { event, scope })
  expect(await occurrencesInMay()).toEqual(left)
  await calendar.write(restoreEvent, deletedId)
  expect(await occurrencesInMay()).toEqual(before)
})

test.each([
  ['to another time', { startsAt: '2026-05-20T09:00:00.000Z' }, '2026-05-20T09:00:00.000000Z'],
  ['to a whole day', { allDay: true, day: '2026-05-20' }, '2026-05-19T15:00:00.000000Z'],
] as const)('an event keeps its time zone when it moves %s', async (_, when, startsAt) => {
  await calendar.addEvents({
    id: newId(),
    name: 'Call',
    starts_at: '2026-05-06T01:00:00.000Z',
    timezone: 'Asia/Tokyo',
  })
  const event = await eventOn('2026-05-06')
  await changeEvent(calendar, { event, changes: { when }, scope: 'this', zone: BERLIN })
  expect(await eventOn('2026-05-20')).toMatchObject({ startsAt, timezone: 'Asia/Tokyo' })
})
