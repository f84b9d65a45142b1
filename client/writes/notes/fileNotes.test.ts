import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow } from '../../database/testRows'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { skipNoteConfirm } from './confirmNoteFendles'
import { deleteNotes, restoreNotes } from './deleteNotes'
import {
  changeFendlesOfNotes,
  changeNoteFendles,
  fileNotes,
  removeNotesFromFendle,
  unarchiveNotesTo,
} from './fileNotes'
import { makeNote } from './makeNote'
import { fendlesOfNote } from './noteFilings'
import { setNoteFendles } from './setNoteFendles'
import { setNotesArchived, setNotesStatus, undoStatusChanges } from './setNotesStatus'
import { undoFendleChanges } from './undoFendleMove'

const [home, kitchen, trips, inbox] = [newId(), newId(), newId(), newId()]
const names = { [home]: 'home', [kitchen]: 'kitchen', [trips]: 'trips', [inbox]: 'inbox' }
const [soup, map] = [newId(), newId()]
let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: home }),
    fendleRow({ id: kitchen, parent_id: home }),
    fendleRow({ id: trips }),
    fendleRow({ id: inbox, name: 'Inbox' }),
  ])
  await write(makeNote, { id: soup, content: 'Soup', fendles: [kitchen, trips] })
  await write(makeNote, { id: map, content: 'Map', fendles: [trips] })
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

const fendlesOf = async (noteId: NoteId) =>
  (await fendlesOfNote(db, noteId)).map((id) => names[id]).toSorted()

test('removing notes from a fendle also removes them from its nested fendles, unless `onlyHere` is set', async () => {
  const noteIds = [soup, map]
  const all = { fendleId: home, onlyHere: false }
  const moved = await write(fileNotes, { noteIds, from: all, to: home })
  expect([await fendlesOf(soup), await fendlesOf(map)]).toEqual([
    ['home', 'trips'],
    ['home', 'trips'],
  ])
  await write(undoFendleChanges, moved)
  expect([await fendlesOf(soup), await fendlesOf(map)]).toEqual([['kitchen', 'trips'], ['trips']])

  const onlyHere = { fendleId: home, onlyHere: true }
  expect(await write(removeNotesFromFendle, { noteIds, from: onlyHere })).toEqual([])
  expect(await write(removeNotesFromFendle, { noteIds, from: all })).toHaveLength(1)
  expect(await fendlesOf(soup)).toEqual(['trips'])
})

test('refuses to file notes in the Inbox or on an unknown fendle, and to file a deleted note', async () => {
  const fileOn = (to: FendleId) => write(fileNotes, { noteIds: [soup, map], to })
  const add = (fendleId: FendleId) =>
    write(changeNoteFendles, { noteId: soup, added: [fendleId], removed: [] })
  await expect(fileOn(inbox)).rejects.toThrow('no other fendle')
  await expect(add(inbox)).rejects.toThrow('no other fendle')
  await expect(fileOn(newId())).rejects.toThrow('not on this computer')
  await write(deleteNotes, [soup])
  await expect(add(home)).rejects.toThrow('no longer available')
})

test('adding a note to a fendle takes it out of the Inbox, but not off its other fendles', async () => {
  const change = (added: FendleId[], removed: FendleId[]) =>
    write(changeNoteFendles, { noteId: soup, added, removed })
  await change([home], [trips])
  expect(await fendlesOf(soup)).toEqual(['home', 'kitchen'])
  expect(await change([home], [trips])).toBeNull()

  await write(setNoteFendles, { noteId: soup, fendles: [inbox] })
  await change([trips], [])
  expect(await fendlesOf(soup)).toEqual(['trips'])
})

test('changes the fendles of many notes at once, but skips deleted notes', async () => {
  await write(setNoteFendles, { noteId: map, fendles: [inbox] })
  const gone = (await write(makeNote, { content: 'Tea', fendles: [trips] })).id
  await write(deleteNotes, [gone])
  const noteIds = [soup, map, gone, newId()]
  const changes = await write(changeFendlesOfNotes, { noteIds, added: [home], removed: [trips] })
  expect(changes.map(({ noteId }) => noteId).toSorted()).toEqual([soup, map].toSorted())
  expect([await fendlesOf(soup), await fendlesOf(map)]).toEqual([['home', 'kitchen'], ['home']])
  expect(await fendlesOf(gone)).toEqual(['trips'])
  await write(undoFendleChanges, changes)
  expect([await fendlesOf(soup), await fendlesOf(map)]).toEqual([['kitchen', 'trips'], ['inbox']])
})

test('deleting and restoring return the notes they changed', async () => {
  const noteIds = [soup, map]
  await write(deleteNotes, [map])
  expect(await write(deleteNotes, noteIds)).toEqual([{ noteId: soup, subNoteCount: 0 }])
  await write(restoreNotes, [map])
  expect(await write(restoreNotes, noteIds)).toEqual([soup])

  // `subNoteCount` doesn't count subnotes that were selected themselves.
  const part = (await write(makeNote, { content: 'Salt', parentNoteId: soup })).id
  const counts = async (ids: NoteId[]) =>
    (await write(deleteNotes, ids)).map(({ subNoteCount }) => subNoteCount)
  await write(makeNote, { content: 'Sea salt', parentNoteId: part })
  expect(await counts([soup, part])).toEqual([0, 1])
  await write(restoreNotes, [soup])
  expect(await counts([soup])).toEqual([2])
})

test('stops asking whether a note is filed correctly once the person has skipped the question', async () => {
  await write(skipNoteConfirm, soup)
  const note = await db.get(Sql`SELECT classification_status FROM items WHERE id = ?`, [soup])
  expect(note).toEqual({ classification_status: 'classified' })
  const payload = { field: 'skip_confirm', itemContent: 'Soup' }
  expect((await readQueue(db, ''))?.ops[0]?.op.payload).toMatchObject(payload)
})

test('changing statuses returns the old status of each note that changed', async () => {
  await write(setNotesStatus, [map], 'done')
  expect(await write(setNotesStatus, [soup, map, newId()], 'done')).toEqual([
    { noteId: soup, status: 'open' },
  ])
  expect(await write(setNotesArchived, [soup], true)).toEqual([{ noteId: soup, status: 'done' }])
  const back = await write(unarchiveNotesTo, { noteIds: [soup, map], to: home })
  expect(back.statuses).toEqual([{ noteId: soup, status: 'archived' }])
  expect([await fendlesOf(soup), await fendlesOf(map)]).toEqual([['home'], ['home']])
  const statuses = await db.getAll(Sql`SELECT status FROM items ORDER BY content`)
  expect(statuses).toEqual([{ status: 'done' }, { status: 'open' }])
})

test('undoing a status change skips notes whose status has changed again', async () => {
  await write(setNotesStatus, [map], 'done')
  const changes = await write(setNotesArchived, [soup, map], true)
  await write(setNotesArchived, [soup], false)
  const back = await write(undoStatusChanges, { changes, changedTo: 'archived' })
  expect(back).toEqual([{ noteId: map, status: 'done' }])
  const statuses = await db.getAll(Sql`SELECT status FROM items ORDER BY content`)
  expect(statuses).toEqual([{ status: 'done' }, { status: 'open' }])
})
