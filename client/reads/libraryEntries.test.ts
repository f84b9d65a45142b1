import { idFrom } from '@fendles/core/ids/recordId'
import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, thingLinks } from '@fendles/core/schema/noteTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import {
  addRows,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  rowTimes,
  thingFilingRow,
  thingRow,
} from '../database/testRows'
import {
  ENTRY_NOTES_SQL,
  LIBRARY_ENTRIES_SQL,
  LIBRARY_ENTRY_SQL,
  LIBRARY_FILES_SQL,
  type LibraryEntry,
  libraryIds,
  libraryJson,
} from './libraryEntries'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const event = (id: string, row: Partial<NewRow<typeof things>> = {}) =>
    thingRow({ id, kind: 'event', created_by: 'user', ...row })
  await addRows(db, things, [
    event('series'),
    event('date of series', { occurrence_of: idFrom('series') }),
    event('date with its own record', { occurrence_of: idFrom('own series') }),
    event('own series'),
    event('of a paused calendar'),
    event('from before connections', {
      attributes: { googleCalendarEventId: 'g1', googleCalendarId: 'old' },
    }),
    event('exported before connections', {
      attributes: { googleCalendarEventId: 'g2', googleCalendarExportedByFendles: true },
    }),
    event('plain', { attributes: 'no json' }),
    thingRow({ id: 'task', created_at: '2026-02-01' }),
    thingRow({ id: 'imported task', origin: 'imported', created_by: 'user' }),
    thingRow({ id: 'named only', kind: 'book' }),
    thingRow({ id: 'deleted', created_by: 'user', ...GONE }),
  ])
  const connection = { kind: 'calendar', provider: 'outlook', ...rowTimes }
  await addRows(db, connections, [
    { id: 'active', account_label: 'Work', ...connection },
    { id: 'paused', status: 'paused', ...connection },
  ])
  const record = {
    connection_id: 'active',
    local_table: 'entities',
    origin: 'provider',
    read_only: true,
    ...rowTimes,
  }
  await addRows(db, synced_records, [
    { id: '1', local_id: 'series', external_parent_id: 'cal', series_id: 's', ...record },
    { id: '2', local_id: 'own series', external_id: 'series', ...record, updated_at: '2027' },
    { id: '3', local_id: 'date with its own record', external_id: 'own', ...record },
    { id: '4', local_id: 'of a paused calendar', ...record, connection_id: 'paused' },
    { id: '5', local_id: 'plain', ...record, ...GONE },
  ])
  await addRows(db, notes, [
    noteRow({ id: 'note', title: 'Note' }),
    noteRow({ id: 'archived', status: 'archived' }),
    noteRow({ id: 'deleted note', ...GONE }),
  ])
  await addRows(db, thingLinks, [linkRow('note', 'task'), linkRow('deleted note', 'task')])
  await addRows(db, thingFilings, [
    thingFilingRow('task', 'home'),
    thingFilingRow('task', 'travel', GONE),
  ])
  await addRows(db, noteFilings, [filingRow('note', 'home')])
  await addRows(db, attachments, [
    { id: 'scan', item_id: 'note', filename: 'scan.pdf', byte_size: 12 },
    { id: 'of an archived note', item_id: 'archived' },
  ])
})
afterAll(() => db.close())

test('the library lists what the person keeps, with its fendles and notes', async () => {
  const entries = await db.getAll<LibraryEntry>(LIBRARY_ENTRIES_SQL)
  expect(entries[0]).toMatchObject({ id: 'task', fendle_ids: '["home"]', note_ids: '["note"]' })
  expect(entries[1]).toMatchObject({ id: 'date of series', fendle_ids: '[]', note_ids: '[]' })
  const ids = entries.map(({ id }) => id)
  expect(ids).toHaveLength(9)
  expect(ids).not.toContain('imported task')
  expect(ids).not.toContain('named only')
  expect(await db.get(LIBRARY_ENTRY_SQL, ['named only'])).toMatchObject({ kind: 'book' })
})

test.each([
  ['series', { calendar_id: 'cal', provider: 'outlook', calendar_name: 'Work', read_only: 1 }],
  ['date of series', { calendar_series_id: 's', link_origin: 'provider', read_only: 1 }],
  ['date with its own record', { external_id: 'own' }],
  ['of a paused calendar', { connection_status: 'paused', read_only: 0 }],
  ['from before connections', { calendar_id: 'old', provider: 'google_calendar', read_only: 1 }],
  ['exported before connections', { connection_id: null, read_only: 0 }],
  ['plain', { calendar_id: null, provider: null, read_only: null }],
])('the calendar of an event %s', async (id, calendar) => {
  expect(await db.get(LIBRARY_ENTRY_SQL, [id])).toMatchObject(calendar)
})

test('files of live notes and notes of a thing', async () => {
  expect(await db.getAll(LIBRARY_FILES_SQL)).toMatchObject([
    { id: 'scan', title: 'Note', filename: 'scan.pdf', size_bytes: 12, fendle_ids: '["home"]' },
  ])
  expect(await db.getAll(ENTRY_NOTES_SQL, ['task'])).toMatchObject([{ id: 'note' }])
})

test.each([
  ['{"a":1}', { a: 1 }, []],
  [{ a: 1 }, { a: 1 }, []],
  ['["a",1,"b"]', {}, ['a', 'b']],
  [['a'], {}, ['a']],
  ['no json', {}, []],
  ['null', {}, []],
  [null, {}, []],
])('the stored value %j', (value, object, ids) => {
  expect(libraryJson(value)).toEqual(object)
  expect(libraryIds(value)).toEqual(ids)
})
