import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, filingRow, GONE, noteRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { fendleTreeRead } from './fendleTree'
import { pinnedEntries, pinnedFendlesRead, pinnedNotesRead } from './pins'

const pinned = (day: string) => ({ pinned_at: `2026-03-${day}T10:00:00.000000Z` })
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'kitchen', parent_id: 'home', ...pinned('03') }),
    fendleRow({ id: 'attic', ...pinned('04'), ...GONE }),
  ])
  await addRows(db, notes, [
    noteRow({ id: 'soup', status: 'archived', ...pinned('05') }),
    noteRow({ id: 'loose', content: 'x'.repeat(5000), ...pinned('03') }),
    noteRow({ id: 'deleted', ...pinned('06'), ...GONE }),
    noteRow({ id: 'not pinned' }),
  ])
  await addRows(db, noteFilings, [
    filingRow('soup', 'attic', { created_at: '2026-01-01' }),
    filingRow('soup', 'kitchen', { created_at: '2026-01-02' }),
    filingRow('soup', 'home', { created_at: '2026-01-03' }),
  ])
})
afterAll(() => db.close())

test('lists pinned fendles and notes together, latest pin first', async () => {
  const fendles = await readOnce(db, pinnedFendlesRead())
  const notes = await readOnce(db, pinnedNotesRead())
  const pins = pinnedEntries(fendles, notes, await readOnce(db, fendleTreeRead()))
  expect(pins).toMatchObject([
    {
      kind: 'note',
      noteId: 'soup',
      fendleName: 'kitchen',
      rootFendleId: 'home',
    },
    { kind: 'fendle', fendleId: 'kitchen', name: 'kitchen', rootFendleId: 'home' },
    { kind: 'note', noteId: 'loose', fendleName: null, rootFendleId: null },
  ])
  expect(pins[2]).toHaveProperty('content.length', 4000)
  expect(pinnedEntries(fendles, [], [])).toMatchObject([{ rootFendleId: 'kitchen' }])
})
