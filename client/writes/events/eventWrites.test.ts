import type { EventTimes } from '@fendles/core/events/eventTimes'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { fendles, thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  GONE,
  linkRow,
  rowTimes,
  thingFilingRow,
  thingRow,
} from '../../database/testRows'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import type { DeleteChoice } from './calendarLinks'
import { createEvent, type NewEvent } from './createEvent'
import { deleteEvent, restoreEvent, settleDeleteChoices } from './deleteEvent'
import type { EventFacts } from './eventFacts'
import { factsToUndo, updateEvent } from './updateEvent'

const [dinner, cafe, home, trips, note, connection] = [
  newId(),
  newId(),
  newId(),
  newId(),
  newId(),
  newId(),
]
const at = (hour: number) => `2026-05-01T${hour}:00:00.000Z`
const evening: EventTimes = { startsAt: at(18), endsAt: at(20), allDay: false, timezone: null }

let db: TestLibrary
let now: string
beforeEach(async () => {
  now = '2026-03-02T08:00:00.000000Z'
  db = await openTestLibrary()
  await addRows(db, things, [
    thingRow({ id: cafe, kind: 'place' }),
    thingRow({ ...event, id: dinner, name: 'Dinner' }),
  ])
  await addRows(db, thingLinks, [linkRow(note, dinner)])
  await addRows(db, thingFilings, [thingFilingRow(dinner, home)])
})
afterEach(() => db.close())

const event = {
  kind: 'event',
  starts_at: '2026-05-01T18:00:00.000000Z',
  ends_at: '2026-05-01T20:00:00.000000Z',
}

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER, now: () => now })

async function queued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => [op.entity, op.op, op.payload])
}

const stored = (columns: Sql, id: ThingId = dinner) =>
  db.get(Sql`SELECT ${columns} FROM entities WHERE id = ?`, [id])

const calendar = { name: 'Home', colour: '#f00', type: 'local', shown: true, readOnly: false }

async function connectPhone(
  settings: object = {},
  links: (Partial<NewRow<typeof synced_records>> & { id: string })[] = [],
) {
  const calendars = {
    home: { ...calendar, gone: false },
    hidden: { ...calendar, shown: false, gone: false },
    birthdays: { ...calendar, readOnly: true, gone: false },
    lost: { ...calendar, gone: true },
  }
  await addRows(db, connections, [
    {
      id: connection,
      kind: 'device',
      provider: 'apple_calendar',
      settings: { calendars, ...settings },
      ...rowTimes,
    },
  ])
  const ofDinner = { connection_id: connection, local_table: 'entities', local_id: dinner }
  const copy = { ...ofDinner, external_parent_id: 'home', ...rowTimes }
  await addRows(
    db,
    synced_records,
    links.map((link) => ({ ...copy, ...link })),
  )
}

test('a new event gets its fendle, its note and a copy on the phone', async () => {
  await connectPhone()
  const id = await write(createEvent, {
    name: '  Summer \n party ',
    times: evening,
    location: 'The lake',
    fendleId: home,
    noteId: note,
    calendarId: 'home',
  })
  expect(await stored(Sql`name, starts_at, attributes`, id)).toEqual({
    name: 'Summer party',
    starts_at: event.starts_at,
    attributes: '{"venueName":"The lake"}',
  })
  const ops = await queued()
  expect(ops.map(([entity]) => entity)).toEqual([
    'entity',
    'entity_category',
    'item_entity',
    'synced_record',
  ])
  expect(ops[0]?.[2]).toMatchObject({ kind: 'event', ...evening, venueEntityId: null })
  expect(ops[3]?.[2]).toMatchObject({ localId: id, externalId: `pending:${id}`, origin: 'fendles' })
})

test.each<[string, Partial<NewEvent>, string]>([
  ['an event without a name', { name: ' \n ' }, 'An event needs a name.'],
  ['an event whose name is too long', { name: 'x'.repeat(201) }, 'That name is too long.'],
  [
    'an event that ends before it starts',
    { times: { ...evening, endsAt: at(10) } },
    'The end was before the start.',
  ],
  ['an event for a hidden calendar', { calendarId: 'hidden' }, 'That calendar is not available.'],
  ['an event for a missing calendar', { calendarId: 'lost' }, 'That calendar is not available.'],
  [
    'an event for a read-only calendar',
    { calendarId: 'birthdays' },
    'does not let Fendles add events.',
  ],
])('refuses %s', async (_which, given, message) => {
  await connectPhone()
  const creating = write(createEvent, { name: 'Party', times: evening, ...given })
  await expect(creating).rejects.toThrow(message)
  expect(await queued()).toEqual([])
})

test('changes an event, and undoes that', async () => {
  const changes = {
    name: 'Late dinner',
    times: { ...evening, startsAt: at(19) },
    placeId: cafe,
    fendleId: trips,
  }
  const { before, after } = await write(updateEvent, { eventId: dinner, changes })
  expect(after).toMatchObject(changes)
  expect(await queued()).toEqual([
    ['entity', 'upsert', { name: 'Late dinner', ...changes.times, venueEntityId: cafe }],
    ['entity_category', 'upsert', { categoryId: trips, assignedBy: 'user', onlyHere: true }],
  ])
  const undone = await write(updateEvent, { eventId: dinner, changes: before })
  expect(undone.after).toEqual(before)
  expect(await stored(Sql`name, starts_at, venue_entity_id`)).toEqual({
    name: 'Dinner',
    starts_at: event.starts_at,
    venue_entity_id: null,
  })

  const count = (await queued()).length
  const sameInstant = { ...evening, startsAt: '2026-05-01T20:00:00+02:00' }
  await write(updateEvent, { eventId: dinner, changes: { times: sameInstant, fendleId: home } })
  expect(await queued()).toHaveLength(count)
})

test('undo leaves an event where it is if its old fendle has been deleted', async () => {
  await addRows(db, fendles, [fendleRow({ id: home }), fendleRow({ id: trips })])
  const changes = { name: 'Late dinner', fendleId: trips }
  const change = await write(updateEvent, { eventId: dinner, changes })
  expect(await factsToUndo(db, dinner, change)).toEqual({ name: 'Dinner', fendleId: home })
  await write((ctx) => ctx.bulk(() => ctx.update(fendles, home, GONE)))
  expect(await factsToUndo(db, dinner, change)).toEqual({ name: 'Dinner' })
})

test('odd values from the phone’s calendar don’t prevent other changes', async () => {
  const eventId = newId()
  const odd = { name: 'Two  spaces', all_day: true, timezone: 'Nowhere' }
  await addRows(db, things, [thingRow({ ...event, ...odd, id: eventId })])
  const { before } = await write(updateEvent, { eventId, changes: { placeId: cafe } })
  await write(updateEvent, { eventId, changes: before })
  expect((await queued()).map(([, , payload]) => payload)).toEqual([
    { venueEntityId: cafe },
    { venueEntityId: null },
  ])
})

test('removing an event’s place also removes its location text, and undo restores both', async () => {
  const eventId = await write(createEvent, { name: 'Party', times: evening, location: 'The café' })
  const attributes = '{"venueName":"The café"}'
  const { before } = await write(updateEvent, { eventId, changes: { placeId: cafe } })
  await write(updateEvent, { eventId, changes: before })
  expect(await stored(Sql`attributes`, eventId)).toEqual({ attributes })

  await write(updateEvent, { eventId, changes: { placeId: cafe } })
  const { before: atCafe } = await write(updateEvent, { eventId, changes: { placeId: null } })
  expect((await queued()).at(-1)?.[2]).toEqual({
    venueEntityId: null,
    attributes: {},
    expectedFields: { attributes: { venueName: 'The café' } },
  })
  expect(await stored(Sql`attributes`, eventId)).toEqual({ attributes: '{}' })
  await write(updateEvent, { eventId, changes: atCafe })
  expect(await stored(Sql`attributes, venue_entity_id`, eventId)).toEqual({
    attributes,
    venue_entity_id: cafe,
  })
})

test.each<[string, Partial<EventFacts>, string[]]>([
  ['name', { name: 'Late dinner' }, ['allDay', 'name']],
  ['time', { times: { ...evening, endsAt: null } }, ['allDay', 'startsAt', 'endsAt']],
  [
    'zone',
    { times: { ...evening, timezone: 'UTC' } },
    ['allDay', 'startsAt', 'endsAt', 'timezone'],
  ],
  ['place', { placeId: cafe }, ['allDay', 'venueEntityId']],
])(
  'remembers that the %s of one occurrence differs from its series',
  async (_field, changes, overridden) => {
    const eventId = newId()
    const occurrence = { ...event, occurrence_of: dinner, overridden: ['allDay'] }
    await addRows(db, things, [thingRow({ ...occurrence, id: eventId })])
    await write(updateEvent, { eventId, changes })
    expect((await queued())[0]?.[2]).toMatchObject({ overridden })
    expect(await stored(Sql`overridden`, eventId)).toEqual({
      overridden: JSON.stringify(overridden),
    })
  },
)

test.each([
  ['a read-only event', { read_only: true }],
  ['an event in a read-only calendar', { external_parent_id: 'birthdays' }],
])('%s can be filed, but not edited until the calendar is disconnected', async (_which, link) => {
  await connectPhone({}, [{ id: newId(), ...link }])
  await write(updateEvent, { eventId: dinner, changes: { fendleId: trips } })
  for (const changes of [{ name: 'Lunch' }, { placeId: cafe }, { location: 'The café' }]) {
    const changing = write(updateEvent, { eventId: dinner, changes })
    await expect(changing).rejects.toThrow('in a calendar you can see but not change.')
  }
  await write((ctx) =>
    ctx.bulk(() => ctx.update(connections, connection, { status: 'disconnected' })),
  )
  await write(updateEvent, { eventId: dinner, changes: { name: 'Lunch' } })
})

test('an event saved from Google Calendar by an old version of the app can be filed but not renamed', async () => {
  const eventId = newId()
  const attributes = { googleCalendarEventId: 'g1' }
  await addRows(db, things, [thingRow({ ...event, id: eventId, attributes })])
  const renaming = write(updateEvent, { eventId, changes: { name: 'Lunch' } })
  await expect(renaming).rejects.toThrow('Copy it to change your own copy.')
  await write(updateEvent, { eventId, changes: { fendleId: trips } })
})

test.each<[string, object, Partial<NewRow<typeof synced_records>>, DeleteChoice?, DeleteChoice?]>([
  ['the phone’s copy stays by default', {}, {}, undefined, 'keep_there'],
  ['the phone’s copy is deleted if the person chose that', {}, {}, 'delete_there', 'delete_there'],
  [
    'the phone’s copy is deleted if the settings say so',
    { deleteThere: 'always' },
    {},
    undefined,
    'delete_there',
  ],
  [
    'the phone’s copy stays if the person chose that',
    { deleteThere: 'always' },
    {},
    'keep_there',
    'keep_there',
  ],
  [
    'the phone’s copy stays if it is read-only',
    {},
    { read_only: true },
    'delete_there',
    'keep_there',
  ],
  [
    'the phone’s copy stays if its calendar is missing',
    {},
    { external_parent_id: 'lost' },
    'delete_there',
    'keep_there',
  ],
  [
    'the phone’s copy stays if its calendar isn’t connected',
    {},
    { connection_id: newId() },
    'delete_there',
    'keep_there',
  ],
])('after an event is deleted, %s', async (_which, settings, link, choice, expected) => {
  const id = newId()
  await connectPhone(settings, [{ id, ...link }])
  const copy = () =>
    db.get(Sql`SELECT fendles_delete AS choice FROM synced_records WHERE id = ?`, [id])
  await write(deleteEvent, { eventId: dinner, choice })
  expect(await copy()).toEqual({ choice: 'keep_there' })

  const goes = expected === 'delete_there'
  now = '2026-03-02T08:00:02.000000Z'
  expect(await write(settleDeleteChoices)).toEqual({ settled: 0, waitMs: goes ? 4000 : null })
  now = '2026-03-02T08:00:06.000000Z'
  expect(await write(settleDeleteChoices)).toEqual({ settled: goes ? 1 : 0, waitMs: null })
  expect(await copy()).toEqual({ choice: expected })
})

test('keeps the copies of deleted events while the latest deletion can still be undone', async () => {
  const lunch = newId()
  await addRows(db, things, [thingRow({ ...event, id: lunch })])
  const links = [{ id: newId() }, { id: newId(), local_id: lunch }]
  await connectPhone({ deleteThere: 'always' }, links)
  await write(deleteEvent, { eventId: dinner })
  now = '2026-03-02T08:00:05.000000Z'
  await write(deleteEvent, { eventId: lunch })
  now = '2026-03-02T08:00:07.000000Z'
  expect(await write(settleDeleteChoices)).toEqual({ settled: 0, waitMs: 4000 })
  // The clock was set back, so the age of the deletions is unknown.
  now = '2026-03-02T07:00:00.000000Z'
  expect(await write(settleDeleteChoices)).toEqual({ settled: 2, waitMs: null })
})

test('restores an event with its note and fendle, and keeps its copy', async () => {
  const [link, series, occurrence] = [newId(), newId(), newId()]
  await connectPhone({ deleteThere: 'always' }, [{ id: link }])
  await write(deleteEvent, { eventId: dinner })
  await expect(write(deleteEvent, { eventId: dinner })).rejects.toThrow('That event is not here.')
  await write(restoreEvent, dinner)
  expect((await queued()).slice(-2)).toEqual([
    ['synced_record', 'upsert', { localId: dinner, fendlesDelete: null }],
    ['entity', 'upsert', {}],
  ])
  const live = await db.getAll(Sql`SELECT id FROM item_entities WHERE deleted_at IS NULL
    UNION ALL SELECT id FROM entity_categories WHERE deleted_at IS NULL`)
  expect(live).toEqual([{ id: `${note}/${dinner}` }, { id: `${dinner}/${home}` }])
  expect(await write(settleDeleteChoices)).toEqual({ settled: 0, waitMs: null })

  // Deleting one occurrence must not delete the whole series on the phone.
  await addRows(db, things, [
    thingRow({ ...event, id: series }),
    thingRow({ ...event, id: occurrence, occurrence_of: series }),
  ])
  await write((ctx) => ctx.bulk(() => ctx.update(synced_records, link, { local_id: series })))
  await write(deleteEvent, { eventId: occurrence })
  expect(await write(settleDeleteChoices)).toEqual({ settled: 0, waitMs: null })
})
