import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { keep_offers } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, rowTimes } from '../../database/testRows'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { changeNoteText } from '../note-document/changeNoteText'
import { runWrite, type Write } from '../runWrite'
import { addToNote, undoAddToNote } from './addToNote'
import { deleteNotes } from './deleteNotes'
import { markKeepOffer } from './keepOffers'
import { makeNote } from './makeNote'
import { requestNoteFiling } from './requestNoteFiling'

const offerId = newId()
let db: TestLibrary
let noteId: NoteId

beforeEach(async () => {
  db = await openTestLibrary()
  noteId = (await write(makeNote, { content: 'Soup' })).id
  await addRows(db, keep_offers, [{ id: offerId, item_id: noteId, status: 'ready', ...rowTimes }])
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function queued() {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.map(({ op }) => [op.entity, op.payload])
}

const noteAndOffer = () =>
  db.get(Sql`SELECT content, (SELECT status FROM keep_offers) AS offer FROM items WHERE id = ?`, [
    noteId,
  ])

test('accepting an offer adds its text to the note, and undoing that removes it', async () => {
  const added = await write(addToNote, { noteId, offerId, text: '- Salt' })
  expect(await noteAndOffer()).toEqual({ content: 'Soup\n\n- Salt', offer: 'accepted' })
  const twice = write(addToNote, { noteId, offerId, text: '- Salt' })
  await expect(twice).rejects.toThrow('This offer is no longer open.')
  await write(undoAddToNote, added)
  expect(await noteAndOffer()).toEqual({ content: 'Soup', offer: 'ready' })
  expect(await queued()).toEqual([
    ['keep_offer_decision', { status: 'accepted' }],
    ['keep_offer_decision', { status: 'ready' }],
  ])
})

test('adding text can be undone after changes to white space, but not after other changes', async () => {
  const added = await write(addToNote, { noteId, offerId, text: 'Salt' })
  await write(changeNoteText, { noteId, content: 'Soup  \n\nSalt\n' })
  await write(undoAddToNote, added)
  expect(await noteAndOffer()).toEqual({ content: 'Soup', offer: 'ready' })

  const again = await write(addToNote, { noteId, text: 'Salt' })
  await write(changeNoteText, { noteId, content: 'Soup\n\nSalt and pepper' })
  await expect(write(undoAddToNote, again)).rejects.toThrow('This has changed since.')
  expect(await noteAndOffer()).toMatchObject({ content: 'Soup\n\nSalt and pepper' })
})

test.each([
  ['a note that ends in a line break', 'Soup\n', 'Soup\n\nSalt'],
  ['a note that ends in empty lines', 'Soup\n\n\n', 'Soup\n\n\nSalt'],
  ['a blank note', ' ', ' Salt'],
])('adds text to %s', async (_which, content, after) => {
  await write(changeNoteText, { noteId, content })
  await write(addToNote, { noteId, text: '\nSalt ' })
  expect(await noteAndOffer()).toMatchObject({ content: after })
})

test('reports only once that the person has seen an offer or its hint', async () => {
  await write(markKeepOffer, { offerId, mark: 'hint_shown' })
  await write(markKeepOffer, { offerId, mark: 'hint_shown' })
  await write(markKeepOffer, { offerId, mark: 'seen', via: 'capsule' })
  await write(markKeepOffer, { offerId, mark: 'seen' })
  await write(markKeepOffer, { offerId: newId(), mark: 'seen' })
  expect(await queued()).toEqual([
    ['keep_offer_mark', { mark: 'hint_shown' }],
    ['keep_offer_mark', { mark: 'seen', via: 'capsule' }],
  ])
})

test('asking the server to file a note again clears its failure, and the note can still be edited', async () => {
  await db.execute(Sql`UPDATE items SET processing_step = 'failed'`)
  await write(requestNoteFiling, { noteId, sharedText: 'From Ben' })
  // The note's page shows a failure until this column is cleared.
  expect(await db.get(Sql`SELECT processing_step AS step FROM items`)).toEqual({ step: null })
  const texts = { content: 'Soup', contentBase: 'Soup' }
  const request = { ...texts, classifyAfterSave: true, sharedText: 'From Ben' }
  expect(await queued()).toEqual([['item', request]])
  await write(addToNote, { noteId, text: 'Salt' })
  expect(await noteAndOffer()).toMatchObject({ content: 'Soup\n\nSalt' })

  await write(deleteNotes, [noteId])
  const change = write(requestNoteFiling, { noteId })
  await expect(change).rejects.toThrow('no longer on this device')
})
