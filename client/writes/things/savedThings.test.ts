import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { share_people } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, linkRow, noteRow, thingRow } from '../../database/testRows'
import { readOnce } from '../../reads/makeRead'
import { openTasksRead } from '../../reads/tasks/taskReads'
import { liveThingsOfKindSql } from '../../reads/things/thingsOfKind'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { changeThingKind, undoKindChange } from './changeThingKind'
import { correctPlace, locatePlace, saveMapPlace, savePlace } from './places'
import { markRecipesMade, markRecipesNotMade, undoRecipesCounted } from './recipesMade'
import { saveQuotation } from './saveQuotation'
import { editThing, patchThingAttributes, renameThing } from './thingDetails'
import { setThingFendle } from './thingFilings'
import { recordBookProgress, setThingState } from './thingState'

const now = '2026-03-02T08:00:00.000000Z'
let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER, now: () => now })

async function add(kind: ThingKind, row: Partial<Parameters<typeof thingRow>[0]> = {}) {
  const id = newId()
  await addRows(db, things, [thingRow({ id, kind, name: 'Dune', normalized_name: 'dune', ...row })])
  return id
}

const readThing = (id: string, columns: Sql) =>
  db.get(Sql`SELECT ${columns} FROM entities WHERE id = ?`, [id])

async function queued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => op.payload)
}

test('stores the time together with a thing’s state, and removes both together', async () => {
  const thingId = await add('book', { created_by: 'user' })
  const stateAt = '2026-03-01T10:00:00.123Z'
  await write(setThingState, { thingId, state: 'read', stateAt })
  const stored = { state: 'read', state_at: '2026-03-01T10:00:00.123000Z' }
  expect(await readThing(thingId, Sql`state, state_at`)).toEqual(stored)
  await write(setThingState, { thingId, state: null, stateAt })
  expect(await queued()).toEqual([
    { state: 'read', stateAt },
    { state: null, stateAt: null },
  ])
  const watched = write(setThingState, { thingId, state: 'watched', stateAt })
  await expect(watched).rejects.toThrow('That status does not apply here.')
  const gone = write(setThingState, { thingId: newId(), state: null, stateAt })
  await expect(gone).rejects.toThrow('This item has changed since the screen opened.')
})

test('a thing found by AI stays in the library when the person removes the state they gave it', async () => {
  const isListed = Sql`SELECT 1 FROM entities WHERE id = ? AND ${liveThingsOfKindSql('book')}`
  const thingId = await add('book', { created_by: 'llm' })
  await write(setThingState, { thingId, state: 'read', stateAt: now })
  await write(setThingState, { thingId, state: null, stateAt: null })
  expect(await db.get(isListed, [thingId])).not.toBeNull()
})

test('saving the current page marks a book without a state as being read', async () => {
  const thingId = await add('book', { attributes: { progress: { percent: 3 } } })
  await write(recordBookProgress, { thingId, page: 12.7 })
  const stored = await readThing(thingId, Sql`state, state_at, attributes`)
  const attributes = '{"progress":{"percent":3,"page":12}}'
  expect(stored).toEqual({ state: 'reading', state_at: now, attributes })
  await write(recordBookProgress, { thingId, page: 20 })
  const [first, second] = await queued()
  expect(first).toMatchObject({ state: 'reading', expectedFields: { state: null } })
  expect(second).not.toHaveProperty('state')
})

test('counts how often a recipe was made', async () => {
  const soup = await add('recipe', { attributes: { servings: 2 } })
  const count = () => readThing(soup, Sql`state, state_at, attributes ->> 'madeCount' AS count`)
  await write(markRecipesNotMade, [soup])
  await write(markRecipesMade, [soup, soup])
  expect(await count()).toEqual({ state: 'made', state_at: now, count: 1 })
  await write(markRecipesMade, [soup])
  await write(markRecipesNotMade, [soup])
  expect(await count()).toEqual({ state: 'made', state_at: null, count: 1 })
  await write(markRecipesNotMade, [soup])
  expect(await readThing(soup, Sql`state, attributes`)).toEqual({
    state: null,
    attributes: '{"servings":2}',
  })
  expect(await queued()).toHaveLength(4)
  // Undo also restores the time at which the recipe was last made.
  const before = '2026-01-05T10:00:00.000000Z'
  await write((ctx) =>
    ctx.bulk(() => ctx.update(things, soup, { state: 'made', state_at: before })),
  )
  for (const mark of [markRecipesMade, markRecipesNotMade]) {
    await write(undoRecipesCounted, await write(mark, [soup]))
    expect(await count()).toEqual({ state: 'made', state_at: before, count: 1 })
  }
  await write((ctx) => ctx.bulk(() => ctx.update(things, soup, { state: null, state_at: null })))
  // If one recipe is missing, none of them is changed.
  await expect(write(markRecipesMade, [soup, newId()])).rejects.toThrow()
  expect(await count()).toMatchObject({ state: null })
})

test('sends changed details together with the previous ones', async () => {
  const thingId = await add('book', { attributes: { publisher: 'Ace' } })
  await write(patchThingAttributes, { thingId, edit: () => null })
  const edit = (attributes: object) => ({ ...attributes, pageCount: 412 })
  await write(patchThingAttributes, { thingId, edit })
  const author = 'Herbert, Jr., , Anderson '
  await write(editThing, {
    thingId,
    values: { name: 'Dune Messiah', authors: author, pageCount: '' },
  })
  const before = { publisher: 'Ace' }
  const after = { publisher: 'Ace', pageCount: 412 }
  const attributes = { publisher: 'Ace', authors: ['Herbert, Jr.', 'Anderson'] }
  expect(await readThing(thingId, Sql`name, normalized_name, attributes`)).toEqual({
    name: 'Dune Messiah',
    normalized_name: 'dune messiah',
    attributes: JSON.stringify(attributes),
  })
  const mark = { source: 'user', fetchedAt: new Date(now).toISOString() }
  expect(await queued()).toEqual([
    { attributes: after, expectedFields: { attributes: before } },
    {
      attributes,
      attributeMeta: { authors: mark, pageCount: mark },
      name: 'Dune Messiah',
      expectedFields: { attributes: after, attributeMeta: {}, name: 'Dune' },
    },
  ])
})

test('saves no edited details if one of them is invalid', async () => {
  const thingId = await add('book', { attributes: { pageCount: 412 } })
  await write(editThing, { thingId, values: { name: ' Dune ', authors: '' } })
  const wrong = write(editThing, {
    thingId,
    values: { name: ' ', authors: 'Herbert', pageCount: '0' },
  })
  await expect(wrong).rejects.toThrow('Title can’t be blank.\nPages must be a whole number.')
  expect(await queued()).toEqual([])
})

test.each([
  ['only spaces', '  ', 'A name cannot be blank.'],
  ['its current name', ' Dune ', 'That is already its name.'],
  ['a name of 201 characters', 'x'.repeat(201), 'That name is too long.'],
])('a thing can’t be renamed to %s', async (_what, name, message) => {
  const thingId = await add('book')
  await expect(write(renameThing, { thingId, name })).rejects.toThrow(message)
})

test('events and tasks can’t be renamed like other things', async () => {
  const thingId = await add('event')
  const message = 'Tasks and events are renamed by writes of their own.'
  await expect(write(renameThing, { thingId, name: 'Gala' })).rejects.toThrow(message)
})

test('turns a product into a task, unless its note already has a task with the same name', async () => {
  const noteId = newId()
  const [thingId, task] = [await add('product'), await add('task', { name: 'dune' })]
  await addRows(db, notes, [noteRow({ id: noteId })])
  await addRows(db, thingLinks, [linkRow(noteId, thingId), linkRow(noteId, task)])
  const change = { thingId, from: 'product', to: 'task' } as const
  await expect(write(changeThingKind, change)).rejects.toThrow('already has the task “dune”')
  await db.execute(Sql`UPDATE entities SET name = 'Other' WHERE id = ?`, [task])
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  expect(await write(changeThingKind, change)).toMatchObject({ wasOnNote: true, newNote: null })
  const kind = await readThing(
    thingId,
    Sql`kind, state, attribute_meta -> 'kind' ->> 'source' AS by`,
  )
  expect(kind).toEqual({ kind: 'task', state: 'open', by: 'user' })
  await expect(write(changeThingKind, change)).rejects.toThrow('It is a task now.')
  const podcast = write(changeThingKind, { ...change, from: 'podcast' })
  await expect(podcast).rejects.toThrow('A podcast cannot become a task.')
  expect(await queued()).toEqual([{ from: 'product', to: 'task' }])
})

test('creates a note on a product’s private fendles when the product becomes a task, and deletes it on undo', async () => {
  const attributes = { productUrl: 'https://shop.example/pot_4' }
  const pot = { name: 'Pot *4 l*', normalized_name: 'pot *4 l*', attributes }
  const [thingId, fendleId] = [await add('product', pot), newId()]
  const shared = newId()
  await addRows(db, fendles, [fendleRow({ id: fendleId }), fendleRow({ id: shared })])
  const other = { id: 'other', user_id: newId(), role: 'reader', fendle_id: shared }
  await addRows(db, share_people, [other])
  await write(setThingFendle, { thingId, fendleId, isOn: true })
  await write(setThingFendle, { thingId, fendleId: shared, isOn: true })
  const read = () =>
    readThing(thingId, Sql`kind, state, normalized_name, attribute_meta, attributes`)
  const product = await read()
  const changed = await write(changeThingKind, { thingId, from: 'product', to: 'task' })
  const [task] = await readOnce(db, openTasksRead())
  const noteContent = 'Pot \\*4 l\\*\n\nhttps://shop.example/pot_4'
  expect(task).toMatchObject({ id: thingId, noteContent })
  expect(await db.getAll(Sql`SELECT category_id FROM item_categories`)).toEqual([
    { category_id: fendleId },
  ])

  await write(undoKindChange, changed)
  expect(await read()).toEqual(product)
  expect(await db.getAll(Sql`SELECT id FROM items WHERE deleted_at IS NULL`)).toEqual([])
})

test('saves, renames and locates a place', async () => {
  const fendleId = newId()
  const placeId = await write(savePlace, {
    name: ' Café Nord ',
    lat: 1,
    lng: 2,
    fendles: [fendleId],
  })
  await write(correctPlace, { placeId })
  await write(correctPlace, { placeId, name: 'Café Süd', formattedAddress: 'Hafen 1' })
  const where = { googlePlaceId: 'g', lat: 3, lng: 4, formattedAddress: null }
  await write(locatePlace, { placeId, ...where })
  expect(await readThing(placeId, Sql`name, normalized_name, lat, formatted_address`)).toEqual({
    name: 'Café Süd',
    normalized_name: 'cafe sud',
    lat: 3,
    formatted_address: null,
  })
  const unknown = { googlePlaceId: null, formattedAddress: null }
  expect(await queued()).toEqual([
    { name: 'Café Nord', kind: 'place', lat: 1, lng: 2, ...unknown },
    { categoryId: fendleId, assignedBy: 'user' },
    { name: 'Café Süd', formattedAddress: 'Hafen 1' },
    where,
  ])
})

test('saves a place from the map only once', async () => {
  const where = { googlePlaceId: 'g', lat: 3, lng: 4, formattedAddress: null }
  // A place that only the server found, and that isn't on any note, doesn't count as saved.
  const found = await add('place', { google_place_id: 'g' })
  const placeId = await write(saveMapPlace, { name: 'Café Nord', ...where })
  expect(placeId).not.toBe(found)
  expect(await write(saveMapPlace, { name: 'Nord', ...where })).toBe(placeId)
  expect(await queued()).toHaveLength(1)
})

test('a town saved from the map has the type of a town', async () => {
  const lisbon = { googlePlaceId: 'town:1', lat: 38.7, lng: -9.1, formattedAddress: 'Lisbon' }
  const placeId = await write(saveMapPlace, { name: 'Lisbon', ...lisbon })
  const attributes = { subtype: 'town' }
  expect(await readThing(placeId, Sql`attributes`)).toEqual({
    attributes: JSON.stringify(attributes),
  })
  expect(await queued()).toMatchObject([{ attributes }])
})

test('puts a thing on a fendle and takes it off again', async () => {
  const [thingId, fendleId] = [await add('place'), newId()]
  const onFendle = { thingId, fendleId }
  const filing = write(setThingFendle, { ...onFendle, isOn: true })
  await expect(filing).rejects.toThrow('This note or fendle is no longer available.')
  await addRows(db, fendles, [fendleRow({ id: fendleId })])
  const isOn = () => db.get(Sql`SELECT deleted_at IS NULL AS isOn FROM entity_categories`)
  await write(setThingFendle, { ...onFendle, isOn: true })
  expect(await isOn()).toEqual({ isOn: 1 })
  await write(setThingFendle, { ...onFendle, isOn: false })
  expect(await isOn()).toEqual({ isOn: 0 })
  expect(await queued()).toEqual([
    { categoryId: fendleId, assignedBy: 'user' },
    { categoryId: fendleId },
  ])
})

test('saves a quotation as a note linked to its source', async () => {
  const thingId = await add('article_paper')
  const sourceUrl = 'https://example.org/dune'
  const noteId = await write(saveQuotation, {
    thingId,
    quote: 'Fear is\nthe mind-killer.',
    sourceUrl,
  })
  expect(await db.get(Sql`SELECT title, content FROM items WHERE id = ?`, [noteId])).toEqual({
    title: 'From Dune',
    content: `> Fear is\n> the mind-killer.\n\n${sourceUrl}`,
  })
  expect(await db.get(Sql`SELECT item_id, entity_id FROM item_entities`)).toEqual({
    item_id: noteId,
    entity_id: thingId,
  })
  const empty = write(saveQuotation, { thingId, quote: ' \n', sourceUrl: null })
  await expect(empty).rejects.toThrow('Select some words from the saved text first.')
})
