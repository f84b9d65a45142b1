import { newId } from '@fendles/core/ids/recordId'
import { testTimer } from '@fendles/core/recipes/records/testRecords'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, GONE, linkRow, thingFilingRow, thingRow } from '../../database/testRows'
import { eventWithSeriesRead } from '../../reads/events/eventReads'
import { readOnce } from '../../reads/makeRead'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { writeRecipeRecord } from '../recipes/writeRecipeRecord'
import { runWrite, type Write } from '../runWrite'
import { timeOfDelete } from './deletedThings'
import { deleteSavedThing, restoreSavedThing, settleThingDelete } from './deleteSavedThing'
import { correctPlace } from './places'
import { setThingState } from './thingState'

const [cafe, dinner, note, unlinked, fendle] = [newId(), newId(), newId(), newId(), newId()]

let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(db, things, [
    thingRow({ id: cafe, name: 'Cafe', kind: 'place' }),
    thingRow({ id: dinner, kind: 'event', venue_entity_id: cafe }),
  ])
  await addRows(db, thingLinks, [linkRow(note, cafe), linkRow(unlinked, cafe, GONE)])
  await addRows(db, thingFilings, [thingFilingRow(cafe, fendle)])
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function queuedOps() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => op)
}
const queuedChanges = async () =>
  (await queuedOps()).map(({ entityId, op, payload }) => [entityId, op, payload])

const library = async () => ({
  live: await db.getAll(Sql`SELECT id FROM entities WHERE deleted_at IS NULL
    UNION ALL SELECT id FROM item_entities WHERE deleted_at IS NULL
    UNION ALL SELECT id FROM entity_categories WHERE deleted_at IS NULL ORDER BY id`),
  event: await readOnce(db, eventWithSeriesRead(dinner)),
})

test('deleting a place removes its links and filings, and events no longer show it', async () => {
  expect((await library()).event).toMatchObject([{ placeName: 'Cafe' }])
  await write(deleteSavedThing, cafe)
  const { live, event } = await library()
  expect(live).toEqual([{ id: dinner }])
  expect(event).toMatchObject([{ placeName: null }])
  expect(await queuedChanges()).toEqual([[cafe, 'delete', {}]])
})

test('a deletion is dated later than all earlier changes, even if the device’s clock was set back between them', async () => {
  const writeAt = <Args extends unknown[], Result>(
    hour: string,
    change: Write<Args, Result>,
    ...args: Args
  ) =>
    runWrite(db, change, args, { userId: TEST_USER, now: () => `2026-05-01T${hour}:00:00.000000Z` })
  await writeAt('15', correctPlace, { placeId: cafe, name: 'Tea room' })
  await writeAt('10', setThingState, { thingId: cafe, state: 'visited', stateAt: null })
  await writeAt('10', deleteSavedThing, cafe)
  const times = (await queuedOps()).map(({ clientUpdatedAt }) => clientUpdatedAt)
  expect(times.at(-1)).toBe('2026-05-01T15:00:00.001000Z')
})

test.each([
  ['subtask', { kind: 'task', parent_entity_id: cafe }],
  ['occurrence', { kind: 'event', occurrence_of: cafe }],
])('a deletion is dated later than a change to a %s, even a deleted one', async (_, part) => {
  const changed = { updated_at: '2126-05-01T15:00:00.000000Z' }
  await addRows(db, things, [thingRow({ id: newId(), ...part, ...changed, ...GONE })])
  expect(await write(timeOfDelete, [cafe])).toBe('2126-05-01T15:00:00.001000Z')
})

test('undoing an unsent deletion leaves no trace', async () => {
  const before = await library()
  const deleted = await write(deleteSavedThing, cafe)
  await write(restoreSavedThing, deleted)
  expect(await library()).toEqual(before)
  expect(await db.getAll(Sql`SELECT data FROM ${MAIN_QUEUE_SQL}`)).toEqual([])

  // Undoing it again only queues a restore for the server.
  await write(restoreSavedThing, deleted)
  expect(await library()).toEqual(before)
  expect(await queuedChanges()).toEqual([[cafe, 'upsert', {}]])
})

test('a deletion that may have reached the server is undone there too', async () => {
  const deleted = await write(deleteSavedThing, cafe)
  const [first] = await queuedOps()
  // The operation was sent but not answered yet, so it is still queued.
  await db.writeTransaction(async (tx) => settleThingDelete.beforeSend?.(tx, first ? [first] : []))
  await write(restoreSavedThing, deleted)
  expect((await queuedChanges()).slice(1)).toEqual([[cafe, 'upsert', {}]])
  expect((await library()).event).toMatchObject([{ placeName: 'Cafe' }])
})

test('deleting a recipe stops its timers, and restoring it resumes them', async () => {
  const [soup, running, rung] = [newId(), newId(), newId()]
  const deadlineAt = '2026-03-01T10:00:00.000Z'
  await addRows(db, things, [thingRow({ id: soup, kind: 'recipe' })])
  const timer = (recordId: string, state: 'running' | 'expired') => {
    const content = testTimer({ state, deadlineAt })
    const payload = { recipeId: soup, expectedRevision: 0, content }
    return write(writeRecipeRecord, { recordId, op: 'upsert', payload })
  }
  await timer(running, 'running')
  await timer(rung, 'expired')
  const timers = () => db.getAll(Sql`SELECT id, revision, content FROM recipe_records ORDER BY id`)
  const [before, queue] = [await timers(), await queuedChanges()]

  const deleted = await write(deleteSavedThing, soup)
  const stopped = { kind: 'timer', state: 'canceled', deadlineAt: null }
  expect((await queuedChanges()).slice(queue.length)).toMatchObject([
    [running, 'upsert', { expectedRevision: 1, content: stopped }],
    [soup, 'delete', {}],
  ])
  await write(restoreSavedThing, deleted)
  expect([await timers(), await queuedChanges()]).toEqual([before, queue])

  // Once the deletion may have reached the server, undoing it queues new changes that restore the
  // recipe and resume its timer.
  const deletedAgain = await write(deleteSavedThing, soup)
  await db.writeTransaction(async (tx) => settleThingDelete.beforeSend?.(tx, await queuedOps()))
  await write(restoreSavedThing, deletedAgain)
  expect((await queuedChanges()).slice(-2)).toMatchObject([
    [soup, 'upsert', {}],
    [running, 'upsert', { expectedRevision: 2, content: { state: 'running', deadlineAt } }],
  ])
})
