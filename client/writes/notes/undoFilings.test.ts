import { newId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { addRows, fendleRow, filingRow, noteRow } from '../../database/testRows'
import { recentFilingsRead } from '../../reads/fendles/recentFilings'
import { readOnce } from '../../reads/makeRead'
import { runWrite } from '../runWrite'
import { undoFilings } from './undoFilings'

const at = (time: string) => `2026-03-05T${time}:00.000000Z`

test('undoes recent automatic filings, or none of them if one has changed since', async () => {
  const db = await openTestLibrary()
  const [travel, kitchen, tram, plums] = [newId(), newId(), newId(), newId()]
  const [inbox, scrap] = [newId(), newId()]
  const filing = (noteId: string, fendleId: string, time: string, by = 'llm') =>
    // `updated_at` is later, as if the filings had been deleted with their fendles and restored.
    filingRow(noteId, fendleId, { assigned_by: by, created_at: at(time), updated_at: at('11:00') })
  await addRows(db, fendles, [
    fendleRow({ id: travel, name: 'Travel' }),
    fendleRow({ id: kitchen, name: 'Kitchen' }),
    fendleRow({ id: inbox, name: 'Inbox' }),
  ])
  await addRows(db, notes, [
    noteRow({ id: tram, created_at: at('08:00') }),
    noteRow({ id: plums, created_at: at('08:00') }),
    noteRow({ id: scrap, created_at: at('08:00') }),
  ])
  await addRows(db, noteFilings, [
    filing(tram, travel, '09:00'),
    filing(tram, kitchen, '09:30', 'user'),
    filing(plums, kitchen, '10:00'),
    filing(plums, travel, '07:00'),
    // Not listed as recent, because the note is only in the Inbox.
    filing(scrap, inbox, '10:00'),
  ])
  const day = { filedAfter: new Date(at('08:00')), madeAfter: new Date(at('07:00')) }
  const recent = await readOnce(db, recentFilingsRead(day))
  expect(recent.map(({ noteId, fendleName }) => [noteId, fendleName])).toEqual([
    [plums, 'Kitchen'],
    [tram, 'Travel'],
  ])

  const undo = (filings: typeof recent) =>
    runWrite(db, undoFilings, [filings], { userId: TEST_USER })
  const changed = recent.map((one) =>
    one.noteId === tram ? { ...one, filedAt: at('09:15') } : one,
  )
  await expect(undo(changed)).rejects.toThrow('changed since')
  expect(await readOnce(db, recentFilingsRead(day))).toHaveLength(2)

  await undo(recent)
  const left = await db.getAll(
    Sql`SELECT item_id, category_id FROM item_categories WHERE deleted_at IS NULL ORDER BY created_at`,
  )
  expect(left).toEqual([
    { item_id: plums, category_id: travel },
    { item_id: tram, category_id: kitchen },
    { item_id: scrap, category_id: inbox },
  ])
  await db.close()
})
