import { synced_records } from '@fendles/core/schema/calendarTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, linkRow, noteRow, rowTimes, thingRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { unpackRowsOnce } from '../packedRead'
import { detailsOf, listedThingsRead } from './thingLists'
import { recentThingsRead } from './thingsOfKind'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

test('the list of events has one row per series, and leaves out events that only come from a calendar', async () => {
  const event = { created_by: 'user', kind: 'event' }
  await addRows(db, things, [
    thingRow({ id: 'concert', ...event, all_day: true, state: 'attended' }),
    thingRow({ id: 'dinner', ...event, repeat_rule: 'FREQ=WEEKLY' }),
    thingRow({ id: 'dinner at another time', ...event, occurrence_of: 'dinner' }),
    thingRow({ id: 'picnic', ...event, created_at: '2025-01-01' }),
    thingRow({ id: 'from a calendar', ...event }),
    thingRow({ id: 'occurrence from a calendar', ...event, occurrence_of: 'from a calendar' }),
    thingRow({ id: 'with a note', ...event, created_at: '2024-01-01' }),
    thingRow({ id: 'only named', kind: 'event' }),
  ])
  const record = { connection_id: 'c', local_table: 'entities', ...rowTimes }
  await addRows(db, synced_records, [
    { id: '1', ...record, local_id: 'from a calendar', origin: 'provider' },
    { id: '2', ...record, local_id: 'with a note', origin: 'provider' },
  ])
  await addRows(db, notes, [noteRow({ id: 'note' })])
  await addRows(db, thingLinks, [linkRow('note', 'with a note')])
  const rows = unpackRowsOnce(await readOnce(db, listedThingsRead('event')))
  expect(rows.map(({ id }) => id)).toEqual(['dinner', 'concert', 'picnic', 'with a note'])
  expect(rows.map((row) => detailsOf(row).event.allDay)).toEqual([false, true, false, false])
  expect(rows.map(({ repeats }) => repeats)).toEqual([1, 0, 0, 0])
})

test('sorts places by their last change', async () => {
  const place = { kind: 'place', created_by: 'user', lat: 1, lng: 2 }
  await addRows(db, things, [
    thingRow({ id: 'bakery', ...place, updated_at: '2026-05-01' }),
    thingRow({ id: 'Cinema', ...place, created_at: '2026-06-01', updated_at: '2026-07-01' }),
    thingRow({ id: 'Attic', ...place, lat: null, updated_at: '2026-08-01' }),
  ])
  const namesOf = (rows: { name: string }[]) => rows.map(({ name }) => name)
  expect(namesOf(await readOnce(db, recentThingsRead('place', 2)))).toEqual(['Attic', 'Cinema'])
})
