import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { createEvent } from '../writes/events/createEvent'
import { deleteEvent, settleDeleteChoices } from '../writes/events/deleteEvent'
import { connectPhoneCalendar, phoneCalendar } from '../writes/events/phoneCalendar'
import { updateWholePhoneSeries } from '../writes/events/phoneSeries'
import { factsToUndo, updateEvent } from '../writes/events/updateEvent'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { deleteSavedThing } from '../writes/things/deleteSavedThing'
import { savePlace } from '../writes/things/places'
import type { WritableLibrary } from '../writes/writableLibrary'
import { PhoneCalendarError, type PhoneEvent } from './phoneCalendarPort'
import { needsReading, readReadingFacts } from './readingFacts'
import { readPhoneCalendar } from './readPhoneCalendar'
import { createSimulatedCalendar, type SimulatedCalendar } from './simulatedCalendar'

const MINUTE_MS = 60_000
const DAY_MS = 86_400_000

let db: TestLibrary
let library: WritableLibrary
let now: number
let zone: string
let simulated: SimulatedCalendar
let home: string
let office: string

beforeEach(async () => {
  now = Date.parse('2026-03-02T08:00:00Z')
  zone = 'Europe/Lisbon'
  db = await openTestLibrary()
  library = {
    phase: 'ready',
    db,
    write: (change, ...args) =>
      runWrite(db, change, args, {
        userId: TEST_USER,
        now: () => new Date(now).toISOString().replace('Z', '000Z'),
      }),
  }
  simulated = createSimulatedCalendar({ now: () => now, zone: () => zone })
  simulated.calendarApp.setPermission('allowed')
  home = simulated.calendarApp.addCalendar({ title: 'Home' })
  office = simulated.calendarApp.addCalendar({ title: 'Office', sourceName: 'Exchange' })
  await library.write(connectPhoneCalendar, {
    installId: 'phone',
    label: null,
    settingsFrom: defaultConnectionSettings,
  })
})
afterEach(() => db.close())

const at = (time: string) => new Date(`${time}:00.000Z`).toISOString()
const timesOn = (day: string, from: string, to: string) => ({
  startsAt: at(`${day}T${from}`),
  endsAt: at(`${day}T${to}`),
})

async function read(days: string[] = [], mayRead = async () => true) {
  now += 1000
  const ports = {
    library,
    phone: simulated.port,
    now: () => now,
    zone: () => zone,
    pause: async () => {},
    mayRead,
  }
  await readPhoneCalendar(ports, days)
  now += 1000
}

/** Like the app, reads the calendar when it starts only if something is left to do. */
async function restartApp() {
  if (needsReading(await readReadingFacts(db))) await read()
}

function addYoga({ times }: { times: number }) {
  simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Yoga',
    when: timesOn('2026-03-05', '18:00', '19:00'),
    repeat: { everyDays: 7, count: times },
  })
}

type Row = { id: ThingId; name: string; startsAt: string; attributes: string }

const events = () =>
  db.getAll<Row>(
    Sql`SELECT id, name, starts_at AS startsAt, attributes FROM entities
    WHERE kind = 'event' AND deleted_at IS NULL ORDER BY starts_at, name`,
  )
const names = async () => (await events()).map(({ name }) => name)
const titles = () => simulated.calendarApp.events().map(({ title }) => title)

async function eventNamed(name: string): Promise<ThingId> {
  const event = (await events()).find((one) => one.name === name)
  if (!event) throw new Error(`There is no ${name}.`)
  return event.id
}

async function failure() {
  return (await phoneCalendar(db))?.statusDetail ?? null
}

test('imports events once, with their location, link and guests', async () => {
  const guests = [{ name: 'Ana', isSelf: false, answer: 'accepted' as const }]
  simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Call',
    when: timesOn('2026-03-03', '10:00', '11:00'),
    location: 'Room  1, https://meet.example/a',
    guests,
  })
  simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Trip',
    when: { allDay: true, day: '2026-03-04', lastDay: '2026-03-06' },
  })
  addYoga({ times: 3 })
  await read()
  await read()
  expect(await failure()).toBeNull()
  expect(await names()).toEqual(['Call', 'Trip', 'Yoga', 'Yoga', 'Yoga'])
  const [call] = await events()
  expect(JSON.parse(call?.attributes ?? '')).toEqual({
    venueName: 'Room 1, https://meet.example/a',
    link: 'https://meet.example/a',
    attendees: guests,
  })
})

test('new, changed and deleted events reach the phone at the next start if the app was closed at once, even if they are years ahead', async () => {
  await read()
  const id = await library.write(createEvent, {
    name: 'Party',
    times: { ...timesOn('2031-08-01', '20:00', '23:00'), allDay: false, timezone: null },
    calendarId: home,
  })
  await restartApp()
  expect(titles()).toEqual(['Party'])
  await library.write(updateEvent, { eventId: id, changes: { name: 'Big party' } })
  // The person signs out just after the reading has begun.
  let questions = 0
  await read([], async () => questions++ === 0)
  expect(titles()).toEqual(['Party'])
  await restartApp()
  expect(titles()).toEqual(['Big party'])
  await library.write(deleteEvent, { eventId: id, choice: 'delete_there' })
  await read()
  // The deletion can still be undone.
  expect(titles()).toEqual(['Big party'])
  now += MINUTE_MS
  await library.write(settleDeleteChoices)
  await restartApp()
  expect(titles()).toEqual([])
  expect(await names()).toEqual([])
})

test.each([
  ['no URL', null],
  ['a URL that only opens an app', 'message:inbox'],
])(
  'an event with %s keeps its link on the phone when it gets a place, and its location when that place is deleted',
  async (_case, url) => {
    const link = 'https://meet.example/a'
    const when = timesOn('2026-03-03', '10:00', '11:00')
    simulated.calendarApp.addEvent({ calendarId: home, title: 'Call', when, location: link, url })
    const onPhone = async () => {
      await read()
      await read()
      return simulated.calendarApp.events().map(({ location, url }) => [location, url])
    }
    await read()
    const eventId = await eventNamed('Call')
    const cafe = await library.write(savePlace, { name: 'Café' })
    const park = await library.write(savePlace, { name: 'Park' })
    await library.write(updateEvent, { eventId, changes: { placeId: cafe } })
    expect(await onPhone()).toEqual([['Café', link]])
    await library.write(deleteSavedThing, cafe)
    expect(await onPhone()).toEqual([['Café', link]])
    const change = await library.write(updateEvent, { eventId, changes: { placeId: park } })
    expect(await onPhone()).toEqual([['Park', link]])
    const changes = await factsToUndo(db, eventId, change)
    await library.write(updateEvent, { eventId, changes })
    expect(await onPhone()).toEqual([['Café', link]])
  },
)

test('changes either one event of a series on the phone or all of them', async () => {
  addYoga({ times: 2 })
  await read()
  const [, second] = await events()
  await library.write(updateEvent, { eventId: second?.id as ThingId, changes: { name: 'Pilates' } })
  await read()
  expect(titles()).toEqual(['Yoga', 'Pilates'])
  const first = await eventNamed('Yoga')
  const times = { ...timesOn('2026-03-06', '17:00', '18:30'), allDay: false, timezone: null }
  await library.write(updateWholePhoneSeries, { eventId: first, changes: { times } })
  await read()
  await read()
  expect(await failure()).toBeNull()
  expect(
    (await events()).map(({ id, name, startsAt }) => [id, name, startsAt.slice(0, 16)]),
  ).toEqual([
    [first, 'Yoga', '2026-03-06T17:00'],
    [second?.id, 'Pilates', '2026-03-13T17:00'],
  ])
})

test('a change to a whole series, and undoing it, leaves the series its own length and name', async () => {
  addYoga({ times: 3 })
  await read()
  const [, second] = await events()
  const eventId = second?.id as ThingId
  const change = (name: string, from: string, to: string) => ({
    eventId,
    changes: { name, times: { ...timesOn('2026-03-12', from, to), allDay: false, timezone: null } },
  })
  await library.write(updateEvent, change('Workshop', '18:00', '21:00'))
  await read()
  const onPhone = () =>
    simulated.calendarApp.events().map(({ title, when }) => {
      const [start, end] = when.allDay ? [] : [when.startsAt, when.endsAt]
      return `${title} ${start?.slice(11, 13)}-${end?.slice(11, 13)}`
    })
  const before = onPhone()
  expect(before).toEqual(['Yoga 18-19', 'Workshop 18-21', 'Yoga 18-19'])
  const done = await library.write(updateWholePhoneSeries, change('Gym', '17:00', '20:00'))
  for (let readings = 0; readings < 2; readings++) await read()
  expect(onPhone()).toEqual(['Gym 17-18', 'Gym 17-20', 'Gym 17-18'])
  const changes = await factsToUndo(db, eventId, done)
  await library.write(updateWholePhoneSeries, { eventId, changes })
  for (let readings = 0; readings < 2; readings++) await read()
  expect(onPhone()).toEqual(before)
})

test('a series stays on its day if its first event was moved to another day', async () => {
  addYoga({ times: 3 })
  await read()
  const [first, second] = (await events()).map(({ id }) => id) as [ThingId, ThingId]
  const moveTo = (day: string, from: string, to: string) => ({
    times: { ...timesOn(day, from, to), allDay: false, timezone: null },
  })
  const starts = async () => (await events()).map(({ startsAt }) => startsAt.slice(5, 16))
  await library.write(updateEvent, {
    eventId: first,
    changes: moveTo('2026-03-07', '18:00', '19:00'),
  })
  await read()
  for (const [from, to] of [
    ['17:00', '18:30'],
    ['18:00', '19:00'],
  ] as const) {
    const changes = moveTo('2026-03-12', from, to)
    await library.write(updateWholePhoneSeries, { eventId: second, changes })
    await read()
    await read()
    expect(await starts()).toEqual(['03-07T18:00', `03-12T${from}`, `03-19T${from}`])
  }
})

test.each([
  ['the phone is still applying an earlier change', false],
  ['the app was killed while the phone applied an earlier change', true],
])('a change to a series reaches all its events even if %s', async (_when, hasEnded) => {
  addYoga({ times: 3 })
  await read()
  const eventId = await eventNamed('Yoga')
  const rename = (name: string) =>
    library.write(updateWholePhoneSeries, { eventId, changes: { name } })
  await rename('Pilates')
  const { write } = library
  const { updateEvent } = simulated.port
  simulated.port.updateEvent = async (...change) => {
    simulated.port.updateEvent = updateEvent
    if (hasEnded) library.write = () => Promise.reject(new Error('The app has ended.'))
    else await rename('Gym')
    return updateEvent(...change)
  }
  await read().catch(() => {})
  library.write = write
  if (hasEnded) await rename('Gym')
  expect(await names()).toContain('Gym')
  for (let readings = 0; readings < 3; readings++) await read()
  const everywhere = ['Gym', 'Gym', 'Gym']
  expect([titles(), await names()]).toEqual([everywhere, everywhere])
})

const add = (title: string, day: string) =>
  simulated.calendarApp.addEvent({
    calendarId: home,
    title,
    when: timesOn(day, '10:00', '11:00'),
  })

function eventOnPhone(id: string): PhoneEvent {
  const event = simulated.calendarApp.events().find((one) => one.id === id)
  if (!event) throw new Error('No such event.')
  return event
}

test('an event missing on the phone is removed after ten minutes, but stays if it is old or was only moved years ahead', async () => {
  const gone = add('Gone', '2026-03-10')
  // Phones remove old events by themselves.
  const old = add('Old', '2026-01-10')
  const moved = add('Moved', '2026-03-11')
  await read()
  simulated.calendarApp.removeEvent(eventOnPhone(gone))
  simulated.calendarApp.removeEvent(eventOnPhone(old))
  simulated.calendarApp.changeEvent(eventOnPhone(moved), {
    when: timesOn('2035-03-11', '10:00', '11:00'),
  })
  await read()
  expect(await names()).toEqual(['Old', 'Gone', 'Moved'])
  now += 11 * MINUTE_MS
  await read()
  expect(await names()).toEqual(['Old', 'Moved'])
  expect((await events())[1]?.startsAt).toContain('2035-03-11')
})

test('many missing events are removed only after a day, but a deleted series after ten minutes', async () => {
  add('Other', '2026-03-10')
  const series = simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Class',
    when: timesOn('2026-03-20', '10:00', '11:00'),
    repeat: { everyDays: 1, count: 40 },
  })
  await read()
  for (const event of simulated.calendarApp.events())
    if (event.id === series) simulated.calendarApp.removeEvent(event)
  await read()
  now += 11 * MINUTE_MS
  await read()
  expect(await names()).toEqual(['Other'])

  const many = Array.from({ length: 30 }, (_, n) => add(`Many ${n}`, '2026-04-01'))
  await read()
  for (const id of many) simulated.calendarApp.removeEvent(eventOnPhone(id))
  await read()
  now += 11 * MINUTE_MS
  await read()
  expect(await names()).toHaveLength(31)
  expect(await failure()).toMatch(/^Many events vanished/)
  now += DAY_MS
  await read()
  await read()
  expect(await names()).toEqual(['Other'])
  expect(await failure()).toBeNull()
})

test('an event deleted only in the library isn’t imported again if the phone briefly lost access to it', async () => {
  simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Call',
    when: timesOn('2026-03-03', '10:00', '11:00'),
  })
  await read()
  await library.write(deleteEvent, { eventId: await eventNamed('Call'), choice: 'keep_there' })
  const { listEvents, findEvent } = simulated.port
  Object.assign(simulated.port, { listEvents: async () => [], findEvent: async () => null })
  await read()
  Object.assign(simulated.port, { listEvents, findEvent })
  await read()
  expect(await names()).toEqual([])
})

test.each<[string, (event: PhoneEvent) => void]>([
  [
    'the series moves to another account',
    ({ id }) => simulated.calendarApp.moveToCalendar(id, office),
  ],
  [
    'the series moves to another account and its calendar is deleted',
    ({ id }) => {
      simulated.calendarApp.moveToCalendar(id, office)
      simulated.calendarApp.removeCalendar(home)
    },
  ],
  [
    'one of them is renamed',
    (event) => simulated.calendarApp.changeEvent(event, { title: 'Pilates' }),
  ],
  [
    'one of them becomes an all-day event',
    (event) =>
      simulated.calendarApp.changeEvent(event, { when: { allDay: true, day: '2026-03-05' } }),
  ],
  [
    'one of them moves to another time',
    (event) =>
      simulated.calendarApp.changeEvent(event, { when: timesOn('2026-03-07', '10:00', '11:00') }),
  ],
])('the events of a series keep their ids in the library if %s', async (_case, change) => {
  addYoga({ times: 2 })
  await read()
  const before = await events()
  change(simulated.calendarApp.events()[0] as PhoneEvent)
  await read()
  await read()
  expect((await events()).map(({ id }) => id).sort()).toEqual(before.map(({ id }) => id).sort())
})

test('an event that has a new id and a new location on a new phone stays the same event', async () => {
  const when = timesOn('2026-03-06', '18:00', '19:00')
  simulated.calendarApp.addEvent({ calendarId: home, title: 'Choir', when })
  await read()
  const choir = await eventNamed('Choir')
  const [onPhone] = simulated.calendarApp.events()
  simulated.calendarApp.removeEvent(onPhone as PhoneEvent)
  simulated.calendarApp.addEvent({ calendarId: home, title: 'Choir', when, location: 'Church' })
  await read()
  expect((await events()).map(({ id }) => id)).toEqual([choir])
})

test('an event moved to the time of a deleted one isn’t mistaken for that one', async () => {
  addYoga({ times: 2 })
  simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Choir',
    when: timesOn('2026-03-06', '18:00', '19:00'),
    repeat: { everyDays: 7, count: 2 },
  })
  await read()
  const choir = await eventNamed('Choir')
  const [yoga, choirOnPhone] = ['Yoga', 'Choir'].map((name) =>
    simulated.calendarApp.events().find(({ title }) => title === name),
  ) as [PhoneEvent, PhoneEvent]
  simulated.calendarApp.removeEvent(yoga)
  simulated.calendarApp.changeEvent(choirOnPhone, { when: yoga.when })
  await read()
  expect((await events()).find(({ id }) => id === choir)?.startsAt).toContain('2026-03-05T18:00')
})

test('an event isn’t created twice if the app is killed while creating it and the event is then moved', async () => {
  await read()
  await library.write(createEvent, {
    name: 'Party',
    times: { ...timesOn('2026-03-08', '20:00', '23:00'), allDay: false, timezone: null },
    calendarId: home,
  })
  const { createEvent: make } = simulated.port
  simulated.port.createEvent = async (...event) => {
    await make(...event)
    throw new Error('The app has ended.')
  }
  await read()
  simulated.port.createEvent = make
  const [made] = simulated.calendarApp.events()
  simulated.calendarApp.changeEvent(made as PhoneEvent, {
    title: 'Garden party',
    when: timesOn('2027-08-08', '20:00', '23:00'),
  })
  await read()
  await read()
  expect(titles()).toEqual(['Garden party'])
  expect(await names()).toEqual(['Garden party'])
  expect(simulated.calendarApp.events()[0]?.mark).toBeNull()
})

test('an event appears once, even if sending it and then sending a change to it were interrupted', async () => {
  await read()
  const eventId = await library.write(createEvent, {
    name: 'Party',
    times: { ...timesOn('2026-03-08', '20:00', '23:00'), allDay: false, timezone: null },
    calendarId: home,
  })
  const { createEvent: make, updateEvent: change } = simulated.port
  const end = async () => {
    throw new Error('The app has ended.')
  }
  simulated.port.createEvent = async (...event) => {
    await make(...event)
    return end()
  }
  await read()
  await library.write(updateEvent, { eventId, changes: { name: 'Big party' } })
  Object.assign(simulated.port, { createEvent: make, updateEvent: end })
  await read()
  await read()
  simulated.port.updateEvent = change
  await read()
  expect([titles(), await names()]).toEqual([['Big party'], ['Big party']])
})

test('an undone change stays undone, even if the phone made the change but reported an error', async () => {
  add('Party', '2026-03-08')
  await read()
  const eventId = await eventNamed('Party')
  const { updateEvent: change } = simulated.port
  simulated.port.updateEvent = async (...changes) => {
    await change(...changes)
    throw new PhoneCalendarError('store', 'The calendar is busy.')
  }
  await library.write(updateEvent, { eventId, changes: { name: 'Big party' } })
  await read()
  simulated.port.updateEvent = change
  await library.write(updateEvent, { eventId, changes: { name: 'Party' } })
  await read()
  expect([titles(), await names()]).toEqual([['Party'], ['Party']])
})

test('all-day events keep their days when the time zone changes', async () => {
  simulated.calendarApp.addEvent({
    calendarId: home,
    title: 'Holiday',
    when: { allDay: true, day: '2026-03-10' },
    repeat: { everyDays: 7, count: 2 },
  })
  await read()
  const before = await events()
  zone = 'Asia/Tokyo'
  now += DAY_MS
  await read()
  expect(await events()).toEqual(before)
  expect(simulated.calendarApp.events().map(({ when }) => when)).toEqual([
    { allDay: true, day: '2026-03-10', lastDay: null },
    { allDay: true, day: '2026-03-17', lastDay: null },
  ])
})

// Each statement is a message to another thread and back, so it would be slow to write each event on its own.
test('needs few statements to save many events that changed on the phone', async () => {
  const days = Array.from({ length: 60 }, (_, day) => new Date(now + day * DAY_MS).toISOString())
  for (const startsAt of days) {
    simulated.calendarApp.addEvent({
      calendarId: home,
      title: 'Shift',
      when: { startsAt, endsAt: null },
    })
  }
  await read()
  for (const event of simulated.calendarApp.events())
    simulated.calendarApp.changeEvent(event, { title: 'Late shift' })

  let statements = 0
  const { write } = library
  library.write = (change, ...args) =>
    write(async (ctx: WriteContext) => {
      const { execute } = ctx.tx
      ctx.tx.execute = (...statement) => {
        statements++
        return execute(...statement)
      }
      return change(ctx, ...args)
    })
  await read()
  expect(new Set(await names())).toEqual(new Set(['Late shift']))
  expect(statements).toBeLessThan(30)
})
