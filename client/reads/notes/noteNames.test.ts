import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf, type TitledNote } from '@fendles/core/note-titles/displayTitle'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { note_pairs, recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  linkRow,
  noteRow,
  rowTimes,
  thingRow,
} from '../../database/testRows'
import { recentNoteHits } from '../../search/noteHits'
import { fendlePreviewNotesRead } from '../fendles/fendlePreview'
import { pinnedNotesRead } from '../fendles/pins'
import { recentFilingsRead } from '../fendles/recentFilings'
import { type Read, readOnce } from '../makeRead'
import { unpackRowsOnce } from '../packedRead'
import { noteTasksRead } from '../tasks/taskReads'
import { firstNoteRowsRead, listedNotesRead, nameOfListed } from './noteLists'
import { findNotesToLink } from './notesToLink'
import { recentNotesRead } from './recentNotes'
import { relatedNotesRead } from './relatedNotes'
import { resurfacedNoteRead } from './resurfacedNote'

const NAMES = ['Night trains', 'Seat plan', '🎙 0:05']
const IDS = [idFrom<NoteId>('link'), idFrom<NoteId>('plan'), idFrom<NoteId>('voice')]

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const now = isoNow()
  const address = 'https://trains.example/night'
  const saved = { created_at: now, pinned_at: now }
  const page = { source_url: address, enrichment: '{"title":"Night trains"}' }
  await addRows(db, fendles, [fendleRow({ id: 'trips' })])
  await addRows(db, notes, [
    noteRow({ id: 'voice', content: '', ...saved }),
    noteRow({ id: 'link', content: address, ...page, ...saved }),
    noteRow({ id: 'plan', content: `[Seat plan](${address}?${'x'.repeat(700)})`, ...saved }),
  ])
  await addRows(db, recordings, [
    { id: 'take', item_id: 'voice', recorded_at: now, duration_ms: 5200, ...rowTimes },
  ])
  await addRows(
    db,
    noteFilings,
    IDS.map((id) => filingRow(id, 'trips', { updated_at: now })),
  )
  await addRows(
    db,
    note_pairs,
    IDS.map((id) => ({
      id,
      item_a: 'open',
      item_b: id,
      kind: 'linked',
      ...rowTimes,
    })),
  )
  await addRows(db, things, [
    thingRow({ id: 'pack' }),
    thingRow({ id: 'book' }),
    thingRow({ id: 'sit' }),
  ])
  await addRows(db, thingLinks, [
    linkRow('voice', 'pack'),
    linkRow('link', 'book'),
    linkRow('plan', 'sit'),
  ])
})
afterAll(() => db.close())

const named = async (read: Read<TitledNote>) => (await readOnce(db, read)).map(displayTitleOf)
const longAgo = new Date(0)

test.each<[string, () => Promise<string[]>]>([
  ['Home', () => named(recentNotesRead(9))],
  ['filing receipts', () => named(recentFilingsRead({ filedAfter: longAgo, madeAfter: longAgo }))],
  ['the preview of a fendle', () => named(fendlePreviewNotesRead(idFrom('trips'), 9))],
  ['pins', () => named(pinnedNotesRead())],
  ['related notes', () => named(relatedNotesRead(idFrom('open')))],
  ['the first rows of a list', () => named(firstNoteRowsRead({ kind: 'all' }, 9))],
  [
    'a list by name',
    async () =>
      unpackRowsOnce(await readOnce(db, listedNotesRead({ kind: 'all' }, ['naming']))).map(
        nameOfListed,
      ),
  ],
  ['search', async () => (await recentNoteHits(db, {}, 9)).map(({ title }) => title)],
  [
    'the notes offered for a link',
    async () => (await findNotesToLink(db, '')).map(({ title }) => title),
  ],
  [
    'the older note that Home shows again',
    async () => (await Promise.all(IDS.map((id) => named(resurfacedNoteRead(id))))).flat(),
  ],
  [
    'tasks',
    async () => {
      const tasks = await Promise.all(IDS.map((id) => readOnce(db, noteTasksRead(id))))
      return tasks.flat().map((row) => taskRowFromRead(row).noteTitle)
    },
  ],
])('notes without a title have the same names in %s', async (_screen, names) => {
  expect((await names()).sort()).toEqual(NAMES)
})
