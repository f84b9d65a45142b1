import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  thingFilingRow,
  thingRow,
} from '../../database/testRows'
import { readOnce } from '../makeRead'
import { unpackRowsOnce } from '../packedRead'
import { kindCountsInFendleRead, kindCountsRead } from './kindCounts'
import { kindCountsByFendleRead } from './kindCountsByFendle'
import { listedThingsRead } from './thingLists'

test('counts the things of each kind, in the library and on fendles', async () => {
  const db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'shelf', parent_id: 'home' }),
    fendleRow({ id: 'work' }),
  ])
  await addRows(db, notes, [noteRow({ id: 'n' }), noteRow({ id: 'gone', ...GONE })])
  await addRows(db, noteFilings, [filingRow('n', 'shelf'), filingRow('gone', 'shelf')])
  const byServer = { created_by: 'llm' } as const
  await addRows(db, things, [
    thingRow({ id: 'on a note', kind: 'book', ...byServer }),
    thingRow({ id: 'on no note', kind: 'book', created_by: 'user' }),
    thingRow({ id: 'of a deleted note', kind: 'book', ...byServer }),
    thingRow({ id: 'deleted', kind: 'book', ...GONE }),
    thingRow({ id: 'soup', kind: 'recipe', ...byServer }),
    thingRow({ id: 'stew, on no note', kind: 'recipe', created_by: 'user' }),
  ])
  await addRows(db, thingLinks, [
    linkRow('n', 'on a note', { created_by: 'llm' }),
    linkRow('n', 'soup', { created_by: 'llm' }),
    linkRow('gone', 'of a deleted note', { created_by: 'llm' }),
  ])
  await addRows(db, thingFilings, [thingFilingRow('on no note', 'home', { assigned_by: 'user' })])

  const kinds = ['book', 'recipe', 'place'] as const
  const countsOf = async (read: ReturnType<typeof kindCountsRead<(typeof kinds)[number]>>) =>
    Object.fromEntries((await readOnce(db, read)).map(({ kind, count }) => [kind, count]))
  const books = unpackRowsOnce(await readOnce(db, listedThingsRead('book')))
  expect(books).toHaveLength(2)
  expect(await countsOf(kindCountsRead(kinds))).toEqual({ book: 2, recipe: 2 })
  const on = (id: string) => countsOf(kindCountsInFendleRead(kinds, idFrom(id)))
  expect(await on('home')).toEqual({ book: 2, recipe: 1 })
  expect(await on('shelf')).toEqual({ book: 1, recipe: 1 })
  expect(await on('work')).toEqual({})
  expect(await readOnce(db, kindCountsByFendleRead('book'))).toEqual([
    { id: 'home', count: 2 },
    { id: 'shelf', count: 1 },
  ])
  await db.close()
})
