import { openTestLibrary, type TestLibrary } from '@fendles/client/database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  rowTimes,
  thingRow,
} from '@fendles/client/database/testRows'
import { recentNoteHits } from '@fendles/client/search/noteHits'
import { fileLink } from '@fendles/core/files/fileLinks'
import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, note_sources, recordings, thingLinks } from '@fendles/core/schema/noteTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { shownNotesStatement } from './searchFilter'

type RowsToAdd<T extends Table> = [table: T, rows: Parameters<typeof addRows<T>>[2]]

let server: TestServer
let device: TestLibrary
let anna: AccountId

beforeAll(async () => {
  server = await startTestServer()
  anna = (await server.person('anna')).userId
  device = await openTestLibrary({ userId: anna })
  const ofAnna = accountRows(server.context.db, anna)
  const ofBen = accountRows(server.context.db, (await server.person('ben')).userId)

  async function add<T extends Table>(...[table, rows]: RowsToAdd<T>): Promise<void> {
    await addRows(device, table, rows)
    for (const row of rows) ofAnna.insert(table, row as NewRow<T>)
  }
  const item_id = idFrom<NoteId>
  const file = { kind: 'image', mime: 'image/png' }
  await add(notes, [
    noteRow({ id: 'soup', created_at: '2026-03-01T10:00:00.000000Z' }),
    noteRow({ id: 'part of soup', parent_item_id: 'soup' }),
    noteRow({ id: 'bread' }),
    noteRow({ id: 'old', status: 'archived' }),
    noteRow({ id: 'part of old', parent_item_id: 'old' }),
    noteRow({ id: 'deleted', source_url: 'https://example.org', ...GONE }),
    noteRow({ id: 'picture', content: `![](${fileLink('shown')})` }),
    noteRow({ id: 'link', source_url: 'https://example.org' }),
  ])
  await add(fendles, [fendleRow({ id: 'food' }), fendleRow({ id: 'baking', parent_id: 'food' })])
  await add(noteFilings, [
    filingRow('soup', 'food'),
    filingRow('bread', 'baking'),
    filingRow('old', 'food'),
    filingRow('link', 'food', GONE),
  ])
  await add(things, [
    thingRow({ id: 'stir', state: 'open' }),
    thingRow({ id: 'bake', state: 'done' }),
    // Isn't on the list of tasks.
    thingRow({ id: 'found in an import', state: 'open', origin: 'imported' }),
    thingRow({ id: 'cookbook', kind: 'book' }),
  ])
  await add(thingLinks, [
    linkRow('soup', 'stir'),
    linkRow('bread', 'bake'),
    linkRow('link', 'found in an import'),
    linkRow('bread', 'cookbook'),
  ])
  await add(attachments, [
    { id: 'shown', item_id: item_id('picture'), display_inline: true, ...file },
    { id: 'removed from the text', item_id: item_id('soup'), display_inline: true, ...file },
    { id: 'list', item_id: item_id('bread'), kind: 'pdf', mime: 'application/pdf' },
    { id: 'song', item_id: item_id('link'), kind: 'file', mime: 'audio/mpeg' },
  ])
  await add(recordings, [{ id: 'memo', item_id: item_id('soup'), ...rowTimes }])
  await add(note_sources, [{ id: 'link', item_id: item_id('link'), kind: 'video', ...rowTimes }])

  // Another person's rows with the same ids.
  ofBen.insert(thingLinks, linkRow('picture', 'cookbook'))
  ofBen.insert(noteFilings, filingRow('picture', 'food'))
})
afterAll(async () => {
  await device.close()
  await server.stop()
})

const ALL_NOTES_SQL = Sql`SELECT id FROM items`
const food = idFrom<FendleId>('food')
const spring = '2026-02-01T00:00:00.000000Z'

test.each<[SearchFilter, Parameters<typeof shownNotesStatement>[0], string[]]>([
  [{}, {}, ['bread', 'link', 'part of soup', 'picture', 'soup']],
  [
    { includeArchived: true, fendleId: food },
    { include_archived: '1', category_id: food },
    ['bread', 'old', 'part of old', 'part of soup', 'soup'],
  ],
  [
    { fendleId: food, onlyHere: true },
    { category_id: food, only_here: '1' },
    ['part of soup', 'soup'],
  ],
  [{ hasTask: true }, { has_task: '1' }, ['soup']],
  [{ kinds: ['book', 'video'] }, { kinds: ['book', 'video'] }, ['bread', 'link']],
  [{ savedAfter: spring }, { saved_after: spring }, ['soup']],
  [{ savedBefore: spring, hasTask: true }, { saved_before: spring, has_task: '1' }, []],
  [{ content: 'photos' }, { content: 'photos' }, ['picture']],
  [{ content: 'videos' }, { content: 'videos' }, []],
  [{ content: 'audio' }, { content: 'audio' }, ['link', 'soup']],
  [{ content: 'recordings' }, { content: 'recordings' }, ['soup']],
  [{ content: 'files' }, { content: 'files' }, ['bread', 'link']],
  [{ content: 'links' }, { content: 'links' }, ['link']],
])('a device and the server find the same notes for %j', async (filter, request, ids) => {
  const here = await recentNoteHits(device, filter, 99)
  expect(here.map(({ id }) => id).toSorted()).toEqual(ids)

  const { sql, params } = shownNotesStatement(request)
  const all = JSON.stringify((await device.getAll(ALL_NOTES_SQL)).map(({ id }) => id))
  const there = server.context.db.prepare(sql).all(anna, all, ...params)
  expect(there.map(({ id }) => id).toSorted()).toEqual(ids)
})
