import { idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { at } from '@fendles/core/values/at'
import {
  type CalendarEntry,
  defaultConnectionSettings,
} from '@fendles/core/wire/calendarConnection'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { readLibraryFact } from '../../database/libraryFactTable'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, GONE, rowTimes, thingRow } from '../../database/testRows'
import { readReadingFacts, writeReadingFacts } from '../../phone-calendar/readingFacts'
import { linkedEvents, unresolvedExternalIds } from '../../reads/events/phoneLinks'
import { readBulkQueue } from '../../upload/bulkQueue'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import {
  changePhoneCalendar,
  connectPhoneCalendar,
  disconnectPhoneCalendar,
  type PhoneRemoval,
  phoneCalendar,
  savePhoneReading,
  setCalendarShown,
} from './phoneCalendar'
import { REMOVAL_FACT } from './phoneCalendarFacts'
import { pendingSeriesEdits, settleSeriesEdit, updateWholePhoneSeries } from './phoneSeries'
import { removableLinks, removePhoneEvents } from './removePhoneEvents'

let db: TestLibrary
let now: string
beforeEach(async () => {
  now = '2026-03-02T08:00:00.000000Z'
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER, now: () => now })

const home: CalendarEntry = {
  name: 'Home',
  colour: '#f00',
  type: 'local',
  shown: true,
  readOnly: false,
  gone: false,
}

const connect = (installId: string, label: string | null = null) =>
  write(connectPhoneCalendar, {
    installId,
    label,
    settingsFrom: (earlier) => ({
      ...(earlier ?? defaultConnectionSettings()),
      calendars: { home, work: home },
      firstReadAt: null,
    }),
  })

async function lastQueued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.at(-1)?.op.payload
}

async function addImportedEvents(
  connectionId: string,
  events: Record<string, Partial<NewRow<typeof synced_records>>>,
  row: Partial<NewRow<typeof things>> = {},
) {
  const ids = new Map(Object.keys(events).map((name) => [name, newId()]))
  const start = '2026-05-01T18:00:00.000000Z'
  await addRows(
    db,
    things,
    [...ids].map(([name, id]) => thingRow({ id, name, kind: 'event', starts_at: start, ...row })),
  )
  const links = Object.entries(events).map(([name, link]) => ({
    id: newId(),
    connection_id: connectionId,
    local_table: 'entities',
    local_id: ids.get(name) ?? '',
    external_id: name,
    external_parent_id: 'home',
    origin: 'provider',
    ...rowTimes,
    ...link,
  }))
  await addRows(db, synced_records, links)
  return { links, idOf: (name: string) => ids.get(name) ?? idFrom<ThingId>('') }
}

test('a second device can’t connect its calendar until the first calendar is disconnected', async () => {
  const id = await connect('phone', 'Ana’s phone')
  expect(await connect('tablet')).toBeNull()
  expect(await connect('phone')).toBe(id)
  await write(disconnectPhoneCalendar, 'keep')
  expect(await connect('tablet')).toBe(id)
  expect(await db.get(Sql`SELECT count(*) AS n FROM connections`)).toEqual({ n: 1 })
  expect(await phoneCalendar(db)).toMatchObject({
    status: 'active',
    readerDevice: 'tablet',
    label: 'Ana’s phone',
  })
})

test('imports all months again after another device has disconnected the calendar', async () => {
  await connect('phone')
  await writeReadingFacts(db, { periodsRead: ['2020-01-01'] })
  await db.execute(Sql`UPDATE connections SET status = 'disconnected'`)
  await connect('phone')
  expect(await readReadingFacts(db)).toEqual({})
})

test('sends only changed settings', async () => {
  await expect(write(setCalendarShown, { calendarId: 'home', shown: false })).rejects.toThrow(
    'This calendar is no longer connected.',
  )
  await connect('phone')
  await write(changePhoneCalendar, (settings) => ({ ...settings, alsoSendTo: 'home' }))
  expect(await lastQueued()).toEqual({ settings: { alsoSendTo: 'home', calendars: {} } })
  // New events can't be sent to a hidden calendar, so `alsoSendTo` changes too.
  await write(setCalendarShown, { calendarId: 'home', shown: false })
  expect(await lastQueued()).toEqual({
    settings: { alsoSendTo: null, calendars: { home: { ...home, shown: false } } },
  })
  expect((await phoneCalendar(db))?.settings).toMatchObject({ calendars: { work: home } })
  await expect(write(setCalendarShown, { calendarId: 'lost', shown: true })).rejects.toThrow(
    'This calendar is no longer available.',
  )
})

test('if only `lastSyncedAt` has changed, sends it at most every 15 minutes', async () => {
  const reading = { status: 'active', detail: null, readAt: now } as const
  await write(savePhoneReading, reading)
  await connect('phone')
  await write(savePhoneReading, { ...reading, readAt: null })
  await write(savePhoneReading, reading)
  expect(await phoneCalendar(db)).toMatchObject({
    lastSyncedAt: now,
    settings: { firstReadAt: now },
  })
  const readingAt = (minutes: number) => {
    now = `2026-03-02T08:${minutes}:00.000000Z`
    return { ...reading, readAt: now }
  }
  await write(savePhoneReading, readingAt(10))
  await write(savePhoneReading, { ...readingAt(11), status: 'error', detail: 'No access' })
  await write(savePhoneReading, readingAt(12))
  await write(savePhoneReading, readingAt(20))
  await write(savePhoneReading, readingAt(40))
  const { ops } = await readBulkQueue(db, 10)
  expect(ops.map(({ op }) => op.payload)).toMatchObject([
    { settings: { firstReadAt: '2026-03-02T08:00:00.000000Z' } },
    { status: 'error', statusDetail: 'No access' },
    { status: 'active', statusDetail: null },
    { lastSyncedAt: now },
  ])
})

test('removes only events that were imported before the calendar was disconnected', async () => {
  const connectionId = (await connect('phone')) ?? ''
  const { links } = await addImportedEvents(connectionId, {
    Dentist: {},
    Gone: {},
    Own: { origin: 'fendles' },
    Kept: { fendles_delete: 'keep_there' },
    Later: { created_at: '2026-04-01T00:00:00.000000Z' },
  })
  await db.execute(Sql`UPDATE entities SET deleted_at = updated_at WHERE name = 'Gone'`)
  const linkIds = links.map(({ id }) => id)
  await write(disconnectPhoneCalendar, 'remove')
  const removal: PhoneRemoval = JSON.parse((await readLibraryFact(db, REMOVAL_FACT)) ?? '')
  expect((await removableLinks(db, removal)).map(({ id }) => id).sort()).toEqual(
    linkIds.slice(0, 2),
  )
  await write(removePhoneEvents, { linkIds, removal })
  expect(await db.getAll(Sql`SELECT name FROM entities WHERE deleted_at IS NULL`)).toHaveLength(3)
  // Not in the bulk queue, because downloads don't wait for it and would restore the events for a while.
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  expect(ops.slice(-3).map(({ op }) => [op.entity, op.op])).toEqual([
    ['entity', 'delete'],
    ['synced_record', 'delete'],
    ['synced_record', 'delete'],
  ])

  await connect('phone')
  expect(await readLibraryFact(db, REMOVAL_FACT)).toBeNull()
  await db.execute(Sql`UPDATE synced_records SET deleted_at = NULL`)
  await write(removePhoneEvents, { linkIds, removal })
  expect(await db.get(Sql`SELECT 1 FROM synced_records WHERE deleted_at IS NOT NULL`)).toBeNull()
})

test('finds a calendar’s events, and the ids of events that this device hasn’t downloaded yet', async () => {
  const connectionId = (await connect('phone')) ?? ''
  const cafe = newId()
  // The phone's calendar keeps the location of an event after its place was deleted here.
  const deletedPlace = { kind: 'place', name: 'Café', formatted_address: 'Rua 1, Lisbon', ...GONE }
  await addRows(db, things, [thingRow({ id: cafe, ...deletedPlace })])
  await addImportedEvents(connectionId, { Lunch: {} }, { venue_entity_id: cafe })
  await addImportedEvents(connectionId, { Deleted: {} }, GONE)
  await addImportedEvents(connectionId, { Elsewhere: { external_parent_id: 'work' } })
  const deletedInFendles = { fendles_delete: 'delete_there', synced_fields: { name: 'Old' } }
  await addImportedEvents(connectionId, {
    'Not here': { local_id: newId() },
    Old: { local_id: newId(), ...deletedInFendles },
  })
  const calendars = { connectionId, calendarIds: ['home'] }
  const linked = await linkedEvents(db, calendars)
  expect(
    linked.map(({ event }) => [event.name, event.placeWords, event.deletedAt !== null]),
  ).toEqual([
    ['Lunch', 'Café, Rua 1, Lisbon', false],
    ['Deleted', null, true],
    ['Old', null, true],
  ])
  expect(await unresolvedExternalIds(db, calendars)).toEqual(['Not here'])
})

test('asks the phone to change all occurrences of a series', async () => {
  const connectionId = (await connect('phone')) ?? ''
  const { idOf, links } = await addImportedEvents(connectionId, {
    Yoga: { series_id: 'yoga' },
    Once: {},
  })
  const rename = (name: string, event = 'Yoga') =>
    write(updateWholePhoneSeries, { eventId: idOf(event), changes: { name } })
  await rename('Stretching')
  const { opId } = await rename('Pilates')
  const edit = { scope: 'all', before: { name: 'Yoga' }, after: { name: 'Pilates' } }
  expect(await lastQueued()).toMatchObject({
    requiresEntityOpId: opId,
    syncedFields: { pendingSeriesEdit: edit },
  })
  const linkId = links[0]?.id ?? ''
  expect(await pendingSeriesEdits(db, 20)).toMatchObject([{ linkId, eventId: idOf('Yoga'), edit }])
  await rename('Yoga')
  expect(await lastQueued()).toEqual({
    localId: idOf('Yoga'),
    syncedFields: { pendingSeriesEdit: null },
  })
  await rename('Pilates')
  await write(settleSeriesEdit, { ...at(await pendingSeriesEdits(db, 20), 0), isMade: true })
  expect(await pendingSeriesEdits(db, 20)).toEqual([])

  const refusal = 'The reading phone must be connected to change the whole series.'
  await expect(rename('Twice', 'Once')).rejects.toThrow(refusal)
  await write(disconnectPhoneCalendar, 'keep')
  await expect(rename('Yoga')).rejects.toThrow(refusal)
  expect(await db.get(Sql`SELECT name FROM entities WHERE id = ?`, [idOf('Yoga')])).toEqual({
    name: 'Pilates',
  })
})
