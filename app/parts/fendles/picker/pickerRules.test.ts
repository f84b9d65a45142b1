import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { expect, test } from 'vitest'
import { nameToCreate, pickerRows, suggestedFendles } from './pickerRules'

const tree = buildFendleTree([
  { id: 'inbox', name: 'Inbox', parentId: null },
  { id: 'reading', name: 'Reading', parentId: null },
  { id: 'lists', name: 'Weekend reading lists', parentId: 'reading' },
  { id: 'books', name: 'Books', parentId: 'lists' },
  { id: 'articles', name: 'Articles', parentId: null },
])

test.each([
  ['', ['Reading', 'Articles']],
  ['  Reading   list ', ['Reading', 'Weekend reading lists']],
  ['inbox', []],
])('a search for %j shows %j', (query, names) => {
  const rows = pickerRows(tree, query, () => false)
  expect(rows.map(({ fendle }) => fendle.name)).toEqual(names)
})

test.each([
  [' ', null],
  ['article', null],
  ['Inbox', null],
  [' Art ', 'Art'],
  ['Books', 'Books'],
])('a search for %j could make %j', (query, name) => {
  expect(nameToCreate(tree, query)).toBe(name)
})

test('fendles with similar notes are suggested, except where the note is or was', () => {
  const similar = ['inbox', 'books', 'gone', 'lists', 'reading', 'articles'].map(
    (fendleId, index) => ({ fendleId, noteCount: 6 - index }),
  )
  expect(suggestedFendles(similar, tree, ['books'])).toEqual([
    { id: 'lists', reason: '3 notes like this are here' },
    { id: 'reading', reason: '2 notes like this are here' },
    { id: 'articles', reason: '1 note like this is here' },
  ])
})
