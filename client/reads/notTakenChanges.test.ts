import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { addRows, fendleRow, filingRow, GONE, noteRow } from '../database/testRows'
import { refused_writes } from '../schema/deviceTables'
import { readOnce } from './makeRead'
import { notTakenRead } from './notTakenChanges'

let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const refusal = (entity: string, entity_id: string, payload: object, at: number) => ({
  op_id: `${at}`,
  entity,
  entity_id,
  op: 'upsert',
  payload,
  refused_at: `2026-01-0${at}`,
})

test('lists refused changes, except those to a note that the server refused to create', async () => {
  await addRows(db, notes, [
    noteRow({ id: 'edited', title: 'Soup' }),
    noteRow({ id: 'deleted', ...GONE }),
    noteRow({ id: 'not created' }),
  ])
  await addRows(db, fendles, [fendleRow({ id: 'fendle', name: 'Food' })])
  await addRows(db, shared_fendle_copies, [
    { id: '1', share_id: 'share', fendle_id: idFrom('trips'), name: 'Trips' },
  ])
  await addRows(db, noteFilings, [filingRow('edited', 'fendle'), filingRow('edited', 'trips')])
  await addRows(db, refused_writes, [
    refusal('item', 'edited', { title: 'Broth' }, 1),
    refusal('category', 'fendle', { name: 'Meals' }, 2),
    refusal('item', 'deleted', { content: 'Late', contentBase: 'Early' }, 3),
    refusal('item', 'not created', { content: 'Only here' }, 4),
    refusal('item_category', 'not created', { categoryId: 'fendle' }, 5),
    refusal('item', 'edited', {}, 6),
  ])
  await db.execute(Sql`UPDATE refused_writes SET payload = 'no JSON' WHERE op_id = '6'`)
  expect(await readOnce(db, notTakenRead())).toMatchObject([
    { opId: '6', sentName: null, title: 'Soup', fendleNames: 'Food, Trips' },
    { opId: '3', isHere: 0, title: null },
    { opId: '2', isHere: 1, sentName: 'Meals', name: 'Food' },
    { opId: '1', isHere: 1, sentName: 'Broth', title: 'Soup', content: 'edited' },
  ])
})

test('a change refused because others would see the note is no longer listed once the note is deleted', async () => {
  await addRows(db, notes, [noteRow({ id: 'kept' }), noteRow({ id: 'deleted', ...GONE })])
  const code = 'others_would_see'
  await addRows(db, refused_writes, [
    { ...refusal('item_category', 'kept', {}, 1), code },
    { ...refusal('item_category', 'deleted', {}, 2), code },
  ])
  expect(await readOnce(db, notTakenRead())).toMatchObject([{ opId: '1' }])
})
