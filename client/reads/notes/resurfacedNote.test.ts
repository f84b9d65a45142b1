import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, filingRow, linkRow, noteRow, thingRow } from '../../database/testRows'
import { countNotesOnFendles } from '../../library/countNotesOnFendles'
import { readOnce } from '../makeRead'
import { noteToResurfaceRead } from './resurfacedNote'

const MADE = '2025-01-01T10:00:00.000000Z'
const day = (date: string) => new Date(`2026-03-${date}T12:00:00Z`)
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const testNote = (id: string, created_at: string, updated_at = MADE) =>
    noteRow({ id, created_at, updated_at })
  await addRows(db, fendles, [
    fendleRow({ id: 'Garden' }),
    fendleRow({ id: 'Attic' }),
    fendleRow({ id: 'Inbox' }),
  ])
  await addRows(db, notes, [
    testNote('nothing to say', '2025-01-01T10:00:00.000000Z'),
    testNote('in the inbox', '2025-01-02T10:00:00.000000Z', '2026-03-04T10:00:00.000000Z'),
    testNote('task already done', '2025-01-03T10:00:00.000000Z'),
    testNote('task too far ahead', '2025-01-03T11:00:00.000000Z'),
    testNote('beds', '2025-01-04T10:00:00.000000Z'),
    testNote('ferry', '2025-01-05T10:00:00.000000Z'),
    testNote('parcel', '2025-01-06T10:00:00.000000Z'),
    testNote('new', '2026-03-04T10:00:00.000000Z', '2026-03-04T10:00:00.000000Z'),
  ])
  await addRows(db, noteFilings, [
    filingRow('nothing to say', 'Attic'),
    filingRow('in the inbox', 'Inbox'),
    filingRow('beds', 'Garden'),
    filingRow('parcel', 'Inbox'),
    filingRow('new', 'Garden'),
  ])
  await addRows(db, things, [
    thingRow({ id: 'done', kind: 'task', due_on: '2026-03-08', state: 'done' }),
    thingRow({ id: 'soon', kind: 'task', due_on: '2026-03-09' }),
    thingRow({ id: 'far', kind: 'task', due_on: '2026-03-26' }),
    thingRow({ id: 'trip', kind: 'event', starts_at: '2026-03-08T06:00:00.000000Z' }),
    thingRow({ id: 'last evening', kind: 'event', starts_at: '2026-03-05T01:00:00.000000Z' }),
    thingRow({
      id: 'taken out',
      kind: 'event',
      starts_at: '2026-03-08T06:00:00.000000Z',
      hidden_in_fendles: true,
    }),
  ])
  await addRows(db, thingLinks, [
    linkRow('task already done', 'done'),
    linkRow('task too far ahead', 'far'),
    linkRow('ferry', 'trip'),
    linkRow('parcel', 'soon'),
    linkRow('nothing to say', 'taken out'),
    linkRow('nothing to say', 'last evening'),
  ])
  await db.writeTransaction(countNotesOnFendles)
})

const BEDS = { id: 'beds', comingAt: null, fendleName: 'Garden' }
const FERRY = { id: 'ferry', comingAt: '2026-03-08T06:00:00.000000Z', fendleName: null }
const PARCEL = { id: 'parcel', comingAt: '2026-03-09', fendleName: null }

test.each([
  ['an old note on an active fendle', {}, BEDS],
  ['an old note with an upcoming event', { except: ['beds'] }, FERRY],
  [
    'an old note with an upcoming task, but doesn’t name the Inbox as its fendle',
    { except: ['beds', 'ferry'] },
    PARCEL,
  ],
  ['no note if all are excluded', { except: ['beds', 'ferry', 'parcel'] }, undefined],
  ['the next note after a given one', { after: idFrom<NoteId>('beds') }, FERRY],
  ['no note after the last one', { after: idFrom<NoteId>('parcel') }, undefined],
])('finds %s', async (_which, changes, note) => {
  const coming = { from: '2026-03-05', until: '2026-03-26', zone: 'America/New_York' }
  const active = { madeBefore: day('01'), activeSince: day('01') }
  const search = { ...coming, ...active, except: [], after: null, ...changes }
  const [found] = await readOnce(db, noteToResurfaceRead(search))
  expect(found).toEqual(note)
})
