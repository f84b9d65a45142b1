import { FENDLE_STATION_PIGMENTS } from '@fendles/core/fendles/colour'
import { FENDLE_STATIONS } from '@fendles/core/fendles/stations'
import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow } from '../../database/testRows'
import { deletedFendlesRead } from '../../reads/fendles/fendleDeletes'
import { readOnce } from '../../reads/makeRead'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { createFendle } from './createFendle'
import {
  renameFendle,
  setFendleDescription,
  setFendleIcon,
  setFendlePinned,
  undoFendleEdit,
} from './editFendle'
import { settleFendleColours } from './fendleColours'
import { moveFendle, moveFendleAmongSiblings } from './moveFendle'
import { undoNewFendle } from './undoNewFendle'

const [inbox, home, trips, work] = [newId(), newId(), newId(), newId()]
let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: inbox, name: 'Inbox', sort_order: 0, color: '#8a8a8a' }),
    fendleRow({ id: home, name: 'Home', sort_order: 2, color: FENDLE_STATION_PIGMENTS.vermillion }),
    fendleRow({ id: trips, name: 'Trips', sort_order: 5 }),
    fendleRow({ id: work, name: 'Work', parent_id: home }),
  ])
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function sent() {
  const ops = (await readQueue(db, ''))?.ops ?? []
  return ops.map(({ op }) => [op.entityId, op.payload])
}

async function inOrder(parentId: string | null): Promise<string[]> {
  const rows = await db.getAll<{ name: string }>(
    Sql`SELECT name FROM categories WHERE parent_id IS ? AND deleted_at IS NULL
    ORDER BY sort_order, id`,
    [parentId],
  )
  return rows.map(({ name }) => name)
}

test('a new fendle comes last, and a top-level one gets an unused colour', async () => {
  const garden = await write(createFendle, { name: ' Garden ', parentId: null })
  const seeds = await write(createFendle, { name: 'Seeds', parentId: garden })
  expect(await inOrder(null)).toEqual(['Inbox', 'Home', 'Trips', 'Garden'])
  const [top, below] = await sent()
  const color = FENDLE_STATION_PIGMENTS[FENDLE_STATIONS[1]]
  expect(top).toEqual([garden, { name: 'Garden', parentId: null, color, sortOrder: 6 }])
  expect(below).toEqual([seeds, { name: 'Seeds', parentId: garden, sortOrder: 0 }])
  await expect(write(createFendle, { name: 'trip', parentId: null })).rejects.toThrow('already')
})

test('a new fendle removed by undo can’t be restored', async () => {
  await write(undoNewFendle, await write(createFendle, { name: 'Garden', parentId: null }))
  expect(await inOrder(null)).toEqual(['Inbox', 'Home', 'Trips'])
  expect(await readOnce(db, deletedFendlesRead())).toEqual([])
})

test('gives colours to top-level fendles without one, unless another device was first', async () => {
  await write(settleFendleColours)
  const color = FENDLE_STATION_PIGMENTS[FENDLE_STATIONS[1]]
  expect(await sent()).toEqual([[trips, { color, onlyIfNoColor: true }]])
  await write(settleFendleColours)
  expect(await sent()).toHaveLength(1)
})

test('an edit sends only the changed field', async () => {
  await write(renameFendle, { fendleId: trips, name: ' Travel ' })
  await write(setFendleIcon, { fendleId: trips, icon: '🌍'.repeat(32) })
  await write(setFendlePinned, { fendleId: trips, isPinned: false })
  const pinnedAt = '2026-01-02T10:00:00.000000Z'
  await write(setFendlePinned, { fendleId: trips, isPinned: true, pinnedAt })
  expect((await sent()).map(([, payload]) => payload)).toEqual([
    { name: 'Travel' },
    { icon: '🌍'.repeat(32) },
    { pinnedAt: null },
    { pinnedAt },
  ])
  await expect(write(setFendleIcon, { fendleId: trips, icon: 'a'.repeat(33) })).rejects.toThrow(
    'Choose a shorter icon.',
  )
  await expect(write(setFendleIcon, { fendleId: newId(), icon: null })).rejects.toThrow('no longer')
})

test('undoing an edit or a move fails if the same field has been changed since', async () => {
  const renamed = { fendleId: trips, before: { name: 'Trips' }, after: { name: 'Travel' } }
  const described = {
    fendleId: trips,
    before: { description: null },
    after: { description: 'All' },
  }
  await write(renameFendle, { fendleId: trips, name: 'Travel' })
  await write(setFendleDescription, { fendleId: trips, description: 'All' })
  const moved = await write(moveFendle, { fendleId: trips, parentId: home })
  await write(renameFendle, { fendleId: trips, name: 'Journeys' })
  await write(moveFendle, { fendleId: trips, parentId: work })
  await expect(write(undoFendleEdit, renamed)).rejects.toThrow('changed since')
  await expect(write(moveFendle, { fendleId: trips, ...moved })).rejects.toThrow('changed since')
  await write(undoFendleEdit, described)
  expect(await db.get(Sql`SELECT name, description FROM categories WHERE id = ?`, [trips])).toEqual(
    {
      name: 'Journeys',
      description: null,
    },
  )
})

test('a move writes only the positions that changed, and can be undone', async () => {
  const before = await write(moveFendle, { fendleId: work, parentId: null, beforeId: home })
  expect(await inOrder(null)).toEqual(['Inbox', 'Work', 'Home', 'Trips'])
  expect(await sent()).toEqual([
    [work, { parentId: null, sortOrder: 1 }],
    [trips, { sortOrder: 3 }],
  ])
  await write(moveFendle, { fendleId: work, ...before })
  expect(await inOrder(home)).toEqual(['Work'])
  await expect(write(moveFendle, { fendleId: home, parentId: work })).rejects.toThrow(
    'inside itself',
  )

  const position = await write(moveFendle, { fendleId: home, parentId: null })
  expect(await inOrder(null)).toEqual(['Inbox', 'Trips', 'Home'])
  await write(moveFendle, { fendleId: home, ...position })
  expect(await inOrder(null)).toEqual(['Inbox', 'Home', 'Trips'])
})

test('moves a fendle up or down, unless the person sees an outdated order', async () => {
  const siblingIds = [inbox, home, trips]
  const step = (fendleId: FendleId, direction: 'up' | 'down', shownIds = siblingIds) =>
    write(moveFendleAmongSiblings, { fendleId, direction, siblingIds: shownIds })
  await step(trips, 'down')
  expect(await sent()).toEqual([])
  await step(home, 'down')
  expect(await inOrder(null)).toEqual(['Inbox', 'Trips', 'Home'])
  await expect(step(home, 'up')).rejects.toThrow('The fendles changed.')
  await step(home, 'up', [inbox, trips, home])
  expect(await inOrder(null)).toEqual(['Inbox', 'Home', 'Trips'])
  await expect(step(inbox, 'down')).rejects.toThrow('The Inbox keeps its place.')
})
