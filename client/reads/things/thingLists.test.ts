import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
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
  thingFilingRow,
  thingRow,
} from '../../database/testRows'
import { readOnce } from '../makeRead'
import { unpackRowsOnce } from '../packedRead'
import {
  detailsOf,
  isPageGone,
  linksAsArticles,
  linksWithoutThingRead,
  listedThingsRead,
  mergeNewestFirst,
} from './thingLists'

let db: TestLibrary

const at = (day: number) => ({ created_at: `2026-03-0${day}T10:00:00.000000Z` })
const page = (id: string) => ({ source_url: `https://example.org/${id}` })

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

const listed = async (...read: Parameters<typeof listedThingsRead>) =>
  unpackRowsOnce(await readOnce(db, listedThingsRead(...read)))

test('lists a thing’s own fendles first, then its notes’ fendles by number of notes', async () => {
  const book = { kind: 'book', created_by: 'user' }
  await addRows(
    db,
    fendles,
    ['A', 'B', 'C'].map((id) => fendleRow({ id })),
  )
  await addRows(
    db,
    notes,
    ['1', '2', '3'].map((id) => noteRow({ id })),
  )
  await addRows(db, noteFilings, [filingRow('1', 'A'), filingRow('2', 'B'), filingRow('3', 'B')])
  await addRows(db, things, [
    thingRow({ id: 'Emma', ...book, ...at(1), attributes: '{"authors":["Jane Austen"]}' }),
    thingRow({ id: 'Dune', ...book, ...at(2), attributes: 'no JSON' }),
    thingRow({ id: 'gone', ...book, ...GONE }),
  ])
  await addRows(
    db,
    thingLinks,
    ['1', '2', '3'].flatMap((note) => [linkRow(note, 'Emma'), linkRow(note, 'Dune')]),
  )
  await addRows(db, thingFilings, [thingFilingRow('Dune', 'C')])
  const books = await listed('book')
  expect(books.map(({ id, fendles }) => [id, fendles.map(({ fendleId }) => fendleId)])).toEqual([
    ['Dune', ['C', 'B', 'A']],
    ['Emma', ['B', 'A']],
  ])
  expect(books.map((book) => detailsOf(book).attributes)).toEqual([
    { kind: 'book' },
    { kind: 'book', authors: ['Jane Austen'] },
  ])
  expect((await listed('book', 1)).map(({ id }) => id)).toEqual(['Dune'])
})

test('lists a bare link among the articles until the server has read its page, and marks articles whose own page is gone', async () => {
  await addRows(db, notes, [
    noteRow({ id: 'bare', ...page('bare'), ...at(3), content: 'https://example.org/bare' }),
    noteRow({
      id: 'essay',
      ...page('essay'),
      content: `https://example.org/essay ${'word '.repeat(50)}`,
    }),
    noteRow({ id: 'read', ...page('read'), enrichment: '{}', content: 'https://example.org/read' }),
    noteRow({
      id: 'map',
      ...page('map'),
      enrichment: '{}',
      content: page('map').source_url,
    }),
    noteRow({ id: 'shop', ...page('shop'), content: 'https://example.org/shop' }),
    noteRow({ id: 'lost', ...page('lost'), source_status: 'fetch_failed:http_404' }),
    noteRow({ id: 'unwanted', ...page('unwanted'), content: page('unwanted').source_url }),
  ])
  await addRows(db, things, [
    thingRow({ id: 'pan', kind: 'product' }),
    thingRow({ id: 'old article', kind: 'article_paper', ...at(2) }),
    thingRow({ id: 'lost article', kind: 'article_paper', ...at(4) }),
    thingRow({ id: 'named on a lost page', kind: 'article_paper', ...at(1) }),
    thingRow({ id: 'deleted article', kind: 'article_paper', ...GONE }),
  ])
  await addRows(db, thingLinks, [
    linkRow('shop', 'pan'),
    linkRow('read', 'old article'),
    linkRow('lost', 'lost article'),
    linkRow('lost', 'named on a lost page', { found_in: 'note' }),
    linkRow('unwanted', 'deleted article', { found_in: 'source', ...GONE }),
  ])
  const links = linksAsArticles(await readOnce(db, linksWithoutThingRead()))
  const articles = mergeNewestFirst(await listed('article_paper'), links)
  expect(articles.map((one) => [one.id, !!one.noteId, isPageGone(one)])).toEqual([
    ['lost article', false, true],
    ['bare', true, false],
    ['old article', false, false],
    ['named on a lost page', false, false],
  ])
})
