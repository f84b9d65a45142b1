import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  thingRow,
} from '../../database/testRows'
import { filingProgressOf, noteFilingProgressRead } from '../fendles/filingProgress'
import { readOnce } from '../makeRead'
import { recentNotesRead } from './recentNotes'

let db: TestLibrary

const EDITED = '2026-03-02T10:00:00.000000Z'
const FILED = '2026-03-09T10:00:00.000000Z'

beforeAll(async () => {
  db = await openTestLibrary()
  const on = (day: string) => ({ created_at: `2026-03-${day}T10:00:00.000000Z` })
  await addRows(db, notes, [
    noteRow({ id: 'old', ...on('01'), client_updated_at: EDITED, updated_at: FILED }),
    noteRow({ id: 'b', ...on('03') }),
    noteRow({ id: 'a', ...on('03') }),
    noteRow({ id: 'done', status: 'done', ...on('04') }),
    noteRow({ id: 'archived', status: 'archived', ...on('05') }),
    noteRow({ id: 'part', parent_item_id: 'a', ...on('05') }),
    noteRow({ id: 'onShared', ...on('05') }),
  ])
  await addRows(db, fendles, [
    fendleRow({ id: 'home', color: 'fern' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
  ])
  const shared = { share_id: 'share', color: null }
  await addRows(db, shared_fendle_copies, [
    { ...shared, id: '1', fendle_id: idFrom('garden'), name: 'garden', color: 'moss' },
    { ...shared, id: '2', fendle_id: idFrom('roses'), name: 'roses', parent_id: idFrom('garden') },
  ])
  await addRows(db, noteFilings, [
    filingRow('onShared', 'roses'),
    filingRow('old', 'kitchen'),
    filingRow('done', 'home'),
    filingRow('a', 'home', GONE),
  ])
  await addRows(db, things, [
    thingRow({ id: 'task' }),
    thingRow({ id: 'ticked', state: 'done' }),
    thingRow({ id: 'pan', kind: 'product' }),
  ])
  await addRows(db, thingLinks, [
    linkRow('b', 'task'),
    linkRow('a', 'ticked'),
    linkRow('old', 'pan'),
    linkRow('b', 'pan'),
  ])
})
afterAll(() => db.close())

test('reads the newest notes with everything their cards show', async () => {
  const [onShared, done, a, b, old] = await readOnce(db, recentNotesRead(5))
  expect([onShared, done, a].map((note) => note?.id)).toEqual(['onShared', 'done', 'a'])
  expect(onShared).toMatchObject({ fendleName: 'roses', fendleColor: 'moss' })
  expect(done).toMatchObject({ fendleName: 'home', kinds: null, openTasks: 0 })
  expect(a).toMatchObject({ fendleName: null, kinds: 'task', openTasks: 0 })
  expect(b?.kinds?.split(',').toSorted()).toEqual(['product', 'task'])
  expect(b?.openTasks).toBe(1)
  expect(old).toMatchObject({ fendleName: 'kitchen', fendleColor: 'fern', kinds: 'product' })
})

test('a note’s page shows the same fendle colour as its card', async () => {
  for (const [id, color] of [
    ['old', 'fern'],
    ['onShared', 'moss'],
  ] as const) {
    const progress = filingProgressOf(await readOnce(db, noteFilingProgressRead(idFrom(id))))
    expect(progress?.fendles).toMatchObject([{ color }])
  }
})

test('filing a note doesn’t count as editing it', async () => {
  const recent = await readOnce(db, recentNotesRead(10))
  expect(recent.find(({ id }) => id === 'old')?.editedAt).toBe(EDITED)
})
