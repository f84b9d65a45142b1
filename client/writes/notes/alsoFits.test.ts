import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import { shared_fendle_suggestions } from '@fendles/core/schema/suggestionTables'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow } from '../../database/testRows'
import { readOnce } from '../../reads/makeRead'
import { alsoFitsRead } from '../../reads/sharing/alsoFits'
import { runWrite, type Write } from '../runWrite'
import { acceptAlsoFits, dismissAlsoFits, undoAlsoFits } from './alsoFits'
import { makeNote } from './makeNote'
import { fendlesOfNote } from './noteFilings'

const [garden, trips, noteId] = [newId(), newId(), newId()]
const suggestion = { noteId, fendleId: trips }
let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [fendleRow({ id: garden }), fendleRow({ id: trips, name: 'Trips' })])
  await write(makeNote, { id: noteId, content: 'Tickets', fendles: [garden] })
  const id = pairId(noteId, trips)
  await addRows(db, shared_fendle_suggestions, [{ id, item_id: noteId, category_id: trips }])
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })
const offered = async () => (await readOnce(db, alsoFitsRead(noteId))).map(({ name }) => name)

test('files a note on the suggested fendle, and suggests it again after an undo', async () => {
  expect(await offered()).toEqual(['Trips'])
  const changes = await write(acceptAlsoFits, suggestion)
  expect(await fendlesOfNote(db, noteId)).toEqual([garden, trips].toSorted())
  expect(await offered()).toEqual([])

  expect(await write(undoAlsoFits, { ...suggestion, changes })).toBe(true)
  expect(await fendlesOfNote(db, noteId)).toEqual([garden])
  expect(await offered()).toEqual(['Trips'])
})

test('doesn’t suggest a fendle again after the person has dismissed it', async () => {
  await write(dismissAlsoFits, suggestion)
  expect(await offered()).toEqual([])
  expect(await fendlesOfNote(db, noteId)).toEqual([garden])
})
