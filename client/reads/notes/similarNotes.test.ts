import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { expect, test } from 'vitest'
import { buildSearchIndex } from '../../database/searchIndex'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { addRows, fendleRow } from '../../database/testRows'
import { makeNote } from '../../writes/notes/makeNote'
import { runWrite } from '../../writes/runWrite'
import { readOnce } from '../makeRead'
import { fendlesOfSimilarNotesRead } from './similarNotes'

test('notes that share a rare word are similar', async () => {
  const db = await openTestLibrary()
  await buildSearchIndex(db, 'now')
  const [kitchen, garden, trips] = [newId(), newId(), newId()]
  await addRows(
    db,
    fendles,
    [kitchen, garden, trips].map((id) => fendleRow({ id })),
  )
  const add = (content: string, fendleId: FendleId) =>
    runWrite(db, makeNote, [{ content, fendles: [fendleId] }], { userId: TEST_USER })
  await add('Feed the sourdough today', kitchen)
  await add('Sourdough needs "strong" flour today', kitchen)
  await add('Crème for the roses today', garden)
  await add('Pack the tent today', trips)
  await add('Train at nine today', trips)

  const similar = (text: string) => readOnce(db, fendlesOfSimilarNotesRead(newId(), text))
  // Ignores "creme", which only one note contains, and "today", which all notes contain.
  expect(await similar('"Sourdough" bread, with creme? today')).toEqual([
    { fendleId: kitchen, noteCount: 2 },
  ])
  expect(await similar('today')).toEqual([])
  expect(await similar('')).toEqual([])
  await db.close()
})
