import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import {
  addRows,
  fendleRow,
  rowTimes,
  thingFilingRow,
  thingRow,
} from '@fendles/client/database/testRows'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import { newId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { fendles, thingFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { expect, test } from 'vitest'
import { deletingThings, filingThings, markingRecipesMade } from './thingChanges'

test('deletes the selected things that still exist, and undo restores them', async () => {
  const db = await openTestLibrary()
  const [emma, dune, gone, concert] = [newId(), newId(), newId(), newId()]
  await addRows(db, things, [
    thingRow({ id: emma, name: 'Emma', kind: 'book' }),
    thingRow({ id: dune, name: 'Dune', kind: 'book' }),
    thingRow({ id: concert, name: 'Concert', kind: 'event' }),
  ])
  const copy = { id: newId(), connection_id: newId(), local_table: 'entities', local_id: concert }
  await addRows(db, synced_records, [{ ...copy, ...rowTimes }])
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId: TEST_USER })
  const left = () =>
    db.getAll(Sql`SELECT name FROM entities WHERE deleted_at IS NULL ORDER BY created_at, name`)

  /** What happens to the event in the phone's calendar. */
  const fateOfCopy = () => db.get(Sql`SELECT fendles_delete AS fate FROM synced_records`)

  const bulk = deletingThings({ write })
  const deleted = await bulk.write([emma, gone, dune, concert])
  expect([bulk.did(deleted), await left()]).toEqual(['Deleted 3', []])
  expect(await fateOfCopy()).toEqual({ fate: 'keep_there' })
  expect(await bulk.undo(deleted)).toHaveLength(3)
  expect(await left()).toEqual([{ name: 'Concert' }, { name: 'Dune' }, { name: 'Emma' }])
  expect(await fateOfCopy()).toEqual({ fate: null })
  await db.close()
})

test('files several recipes, marks them as made, and undoes both', async () => {
  const db = await openTestLibrary()
  const [soup, tart, gone, spring] = [newId(), newId(), newId(), newId()]
  const made = { state: 'made', attributes: '{"madeCount":2}' }
  await addRows(db, fendles, [fendleRow({ id: spring, name: 'Spring' })])
  await addRows(db, things, [
    thingRow({ id: soup, kind: 'recipe', ...made }),
    thingRow({ id: tart, kind: 'recipe' }),
  ])
  await addRows(db, thingFilings, [thingFilingRow(soup, spring)])
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId: TEST_USER })
  const filed = () =>
    db.getAll(Sql`SELECT entity_id AS id FROM entity_categories WHERE deleted_at IS NULL`)
  const counts = async () => {
    const rows = await db.getAll<{ state: string | null; attributes: string }>(
      Sql`SELECT state, attributes FROM entities ORDER BY id = ?`,
      [tart],
    )
    return rows.map(recipeMadeCountOf)
  }

  const filing = filingThings({ write }, { added: [{ id: spring, name: 'Spring' }], removed: [] })
  const filings = await filing.write([soup, tart, gone])
  expect([filing.did(filings), (await filed()).length]).toEqual(['Filed 2 to Spring', 2])
  await filing.undo(filings)
  expect(await filed()).toEqual([{ id: soup }])

  const making = markingRecipesMade({ write })
  const marked = await making.write([soup, tart, gone])
  expect([making.did(marked), await counts()]).toEqual(['Made 2', [3, 1]])
  await making.undo(marked)
  expect(await counts()).toEqual([2, 0])
  await db.close()
})

const recipeMadeCountOf = ({ state, attributes }: { state: string | null; attributes: string }) =>
  recipeMadeCount({ state, attributes: JSON.parse(attributes) })
