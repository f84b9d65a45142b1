import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  thingFilingRow,
  thingRow,
} from '../../database/testRows'
import { fendleTreeRead } from '../fendles/fendleTree'
import { readOnce } from '../makeRead'
import { noteRowsOfThingRead } from '../notes/noteLists'
import { mentionsOfThingRead } from './mentionsOfThing'
import { inTreeOrder } from './thingFendles'
import { deletedThingRead, thingOnPage, thingPageRead } from './thingPage'

const DUNE = idFrom<ThingId>('dune')
const day = (number: number) => ({ created_at: `2026-02-0${number}T10:00:00.000000Z` })

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, things, [
    thingRow({ id: 'hall', kind: 'place', name: 'Hall' }),
    thingRow({ id: DUNE, kind: 'event', venue_entity_id: 'hall' }),
    thingRow({ id: 'gone', kind: 'book', name: 'Emma', ...GONE }),
  ])
  await addRows(db, fendles, [
    fendleRow({ id: 'home', sort_order: 2 }),
    fendleRow({ id: 'shelf', parent_id: 'home', sort_order: 1 }),
    fendleRow({ id: 'attic', parent_id: 'home', sort_order: 0 }),
    fendleRow({ id: 'work', sort_order: 1 }),
    fendleRow({ id: 'lost', ...GONE }),
  ])
  await addRows(db, notes, [
    noteRow({ id: 'old', ...day(1) }),
    noteRow({ id: 'new', ...day(3) }),
    noteRow({ id: 'middle', ...day(2) }),
    noteRow({ id: 'blank', content: ' \n', ...day(1) }),
    noteRow({ id: 'deleted', ...day(1), ...GONE }),
    noteRow({ id: 'unlinked', ...day(1) }),
  ])
  await addRows(db, thingLinks, [
    ...['old', 'new', 'middle', 'deleted'].map((note) => linkRow(note, DUNE)),
    linkRow('unlinked', DUNE, GONE),
  ])
  await addRows(db, thingFilings, [
    thingFilingRow(DUNE, 'shelf'),
    thingFilingRow(DUNE, 'attic', GONE),
    thingFilingRow(DUNE, 'lost'),
  ])
  await addRows(db, noteFilings, [
    filingRow('new', 'work'),
    filingRow('middle', 'work'),
    filingRow('new', 'shelf'),
    filingRow('old', 'home'),
    filingRow('unlinked', 'attic'),
  ])
})
afterAll(() => db.close())

const pageOf = async (id: string) => thingOnPage(await readOnce(db, thingPageRead(idFrom(id))))

test('a thing’s page shows its venue, and its notes newest first', async () => {
  const page = await pageOf(DUNE)
  expect(page).toMatchObject({ thing: { thingId: DUNE, kind: 'event' }, venueName: 'Hall' })
  expect(page?.notes.map(({ noteId, fendleId, content }) => [noteId, fendleId, content])).toEqual([
    ['new', 'shelf', 'new'],
    ['middle', 'work', 'middle'],
    ['old', 'home', 'old'],
  ])
})

test('the notes about an occurrence of a repeating event include notes about the series', async () => {
  await addRows(db, things, [thingRow({ id: 'next dune', kind: 'event', occurrence_of: DUNE })])
  await addRows(db, thingLinks, [linkRow('blank', 'next dune')])
  const rows = await readOnce(db, noteRowsOfThingRead(idFrom('next dune')))
  expect(rows.map(({ id }) => id)).toEqual(['new', 'middle', 'blank', 'old'])
})

test('lists a thing’s fendles in tree order, each with the oldest note that put the thing there', async () => {
  const tree = buildFendleTree(await readOnce(db, fendleTreeRead()))
  expect(inTreeOrder((await pageOf(DUNE))?.fendles ?? [], tree)).toEqual([
    { fendleId: 'work', fromNoteId: 'middle' },
    { fendleId: 'home', fromNoteId: 'old' },
    // The thing itself was put on this fendle.
    { fendleId: 'shelf', fromNoteId: null },
  ])
})

test('reads the whole text of a note that mentions a thing, because the mention can be at its end', async () => {
  const content = `See [the map](https://example.com). ${'Walk on. '.repeat(3000)}Stop at the hall.`
  await addRows(db, notes, [noteRow({ id: 'walk', content })])
  await addRows(db, thingLinks, [linkRow('walk', 'hall')])
  expect(await readOnce(db, mentionsOfThingRead(idFrom('hall'), 1))).toMatchObject([{ content }])
})

const linked = (number: number, created_by = 'llm') => ({ created_by, ...day(number) })

test.each([
  [
    '`saving` is the note in which the Librarian first found the thing',
    'llm',
    { old: linked(3), new: linked(2) },
    'new',
  ],
  [
    '`saving` is the older note if the Librarian found the thing in two at the same time',
    'llm',
    { new: linked(3), old: linked(3) },
    'old',
  ],
  [
    '`saving` is the oldest note that the person linked to a thing they created, ignoring blank notes',
    'user',
    { old: linked(1), blank: linked(1, 'user'), new: linked(1, 'user'), middle: linked(3, 'user') },
    'middle',
  ],
  [
    '`saving` is null if only the Librarian linked notes to a thing that the person created',
    'user',
    { old: linked(1) },
    undefined,
  ],
])('%s', async (_, created_by, links, noteId) => {
  const id = newId()
  await addRows(db, things, [thingRow({ id, kind: 'book', created_by })])
  const rows = Object.entries(links).map(([note, link]) => linkRow(note, id, link))
  await addRows(db, thingLinks, rows)
  expect((await pageOf(id))?.saving?.noteId).toBe(noteId)
})

test('a deleted thing has no page, only a short description', async () => {
  const gone = idFrom<ThingId>('gone')
  expect(await readOnce(db, thingPageRead(gone))).toEqual([])
  expect(await readOnce(db, deletedThingRead(gone))).toEqual([
    { name: 'Emma', kind: 'book', hadNotes: 0 },
  ])
  expect(await readOnce(db, deletedThingRead(DUNE))).toEqual([])
})
