import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, rowTimes, thingRow } from '@fendles/client/database/testRows'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import { newId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { deletingThings } from './thingChanges'

test('of several things those that are still there are deleted, and come back', async () => {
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
    db.getAll('SELECT name FROM entities WHERE deleted_at IS NULL ORDER BY created_at, name')

  /** What becomes of the event in the phone's calendar. */
  const fateOfCopy = () => db.get('SELECT fendles_delete AS fate FROM synced_records')

  const bulk = deletingThings({ write })
  const deleted = await bulk.write([emma, gone, dune, concert])
  expect([bulk.did(deleted), await left()]).toEqual(['Deleted 3', []])
  expect(await fateOfCopy()).toEqual({ fate: 'keep_there' })
  expect(await bulk.undo(deleted)).toHaveLength(3)
  expect(await left()).toEqual([{ name: 'Concert' }, { name: 'Dune' }, { name: 'Emma' }])
  expect(await fateOfCopy()).toEqual({ fate: null })
  await db.close()
})
