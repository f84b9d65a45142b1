import { newId } from '@fendles/core/ids/recordId'
import { keep_offers } from '@fendles/core/schema/noteTables'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeClientState } from '../../database/clientState'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, rowTimes } from '../../database/testRows'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { deleteNotes } from './deleteNotes'
import { addToNote, areOfferWordsAdded, offerWordsAdded, undoAddToNote } from './keepOffers'
import { makeNote } from './makeNote'
import { requestNoteFiling } from './requestNoteFiling'

const offerId = newId()
let db: TestLibrary
let noteId: string

beforeEach(async () => {
  db = await openTestLibrary()
  noteId = (await write(makeNote, { content: 'Soup' })).id
  await addRows(db, keep_offers, [{ id: offerId, item_id: noteId, status: 'ready', ...rowTimes }])
  await db.execute('DELETE FROM ps_crud')
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function queued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => [op.entity, op.payload])
}

const shown = () =>
  db.get('SELECT content, (SELECT status FROM keep_offers) AS offer FROM items WHERE id = ?', [
    noteId,
  ])

test('words of an offer come into the note with the decision, and go with it', async () => {
  const fact = offerWordsAdded(offerId, noteId)
  await db.writeTransaction((tx) => writeClientState(tx, fact.name, fact.value))
  expect(await areOfferWordsAdded(db, offerId)).toBe(true)
  await write(addToNote, { noteId, offerId, content: 'Soup\nSalt' })
  expect(await shown()).toEqual({ content: 'Soup\nSalt', offer: 'accepted' })
  expect(await areOfferWordsAdded(db, offerId)).toBe(false)
  await write(undoAddToNote, { noteId, offerId, content: 'Soup', base: 'Soup\nSalt' })
  expect(await shown()).toEqual({ content: 'Soup', offer: 'ready' })
  expect(await queued()).toEqual([
    ['keep_offer_decision', { status: 'accepted' }],
    ['keep_offer_decision', { status: 'ready' }],
  ])
})

test('a note that is filed again can still be written in', async () => {
  await db.execute("UPDATE items SET processing_step = 'failed'")
  await write(requestNoteFiling, { noteId, sharedText: 'From Ben' })
  // Or its page would go on telling of the failure.
  expect(await db.get('SELECT processing_step AS step FROM items')).toEqual({ step: null })
  const words = { content: 'Soup', contentBase: 'Soup' }
  const request = { ...words, classifyAfterSave: true, sharedText: 'From Ben' }
  expect(await queued()).toEqual([['item', request]])
  await write(addToNote, { noteId, offerId, content: 'Soup!' })
  expect(await queued()).toHaveLength(2)

  await write(deleteNotes, [noteId])
  const change = write(requestNoteFiling, { noteId })
  await expect(change).rejects.toThrow('no longer on this device')
})
