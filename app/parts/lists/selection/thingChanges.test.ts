import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, thingRow } from '@fendles/client/database/testRows'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import { newId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { deletingThings } from './thingChanges'

test('of several things those that are still there are deleted, and come back', async () => {
  const db = await openTestLibrary()
  const [emma, dune, gone] = [newId(), newId(), newId()]
  await addRows(db, things, [
    thingRow({ id: emma, name: 'Emma', kind: 'book' }),
    thingRow({ id: dune, name: 'Dune', kind: 'book' }),
  ])
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId: TEST_USER })
  const left = () =>
    db.getAll('SELECT name FROM entities WHERE deleted_at IS NULL ORDER BY created_at, name')

  const bulk = deletingThings({ write })
  const deleted = await bulk.write([emma, gone, dune])
  expect([bulk.did(deleted), await left()]).toEqual(['Deleted 2', []])
  expect(await bulk.undo(deleted)).toHaveLength(2)
  expect(await left()).toEqual([{ name: 'Dune' }, { name: 'Emma' }])
  await db.close()
})
