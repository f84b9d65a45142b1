import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, filingRow, linkRow, noteRow, thingRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { fendlePreviewNotesRead } from './fendlePreview'

test('shows the newest notes of a fendle and its nested fendles', async () => {
  const db = await openTestLibrary()
  const createdOn = (day: number) => ({ created_at: `2026-03-0${day}T10:00:00.000000Z` })
  await addRows(db, fendles, [
    fendleRow({ id: 'trips' }),
    fendleRow({ id: 'japan', parent_id: 'trips' }),
    fendleRow({ id: 'home' }),
  ])
  await addRows(db, notes, [
    noteRow({ id: 'oldest', ...createdOn(1) }),
    noteRow({ id: 'hotel', ...createdOn(2) }),
    noteRow({ id: 'packing', ...createdOn(3) }),
    noteRow({ id: 'archived', status: 'archived', ...createdOn(4) }),
    noteRow({ id: 'elsewhere', ...createdOn(5) }),
  ])
  await addRows(db, noteFilings, [
    filingRow('oldest', 'trips'),
    filingRow('hotel', 'japan'),
    filingRow('packing', 'trips'),
    filingRow('archived', 'trips'),
    filingRow('elsewhere', 'home'),
  ])
  await addRows(db, things, [thingRow({ id: 'inn', kind: 'place' })])
  await addRows(db, thingLinks, [linkRow('hotel', 'inn')])
  expect(await readOnce(db, fendlePreviewNotesRead(idFrom('trips'), 2))).toMatchObject([
    { id: 'packing', kinds: null },
    { id: 'hotel', kinds: 'place' },
  ])
  await db.close()
})
