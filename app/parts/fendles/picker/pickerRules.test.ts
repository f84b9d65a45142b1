import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { fendleToTake, nameToCreate, pickerRows, suggestedFendles } from './pickerRules'

const tree = buildFendleTree([
  { id: idFrom('inbox'), name: 'Inbox', parentId: null },
  { id: idFrom('reading'), name: 'Reading', parentId: null },
  { id: idFrom('lists'), name: 'Weekend reading lists', parentId: idFrom('reading') },
  { id: idFrom('books'), name: 'Books', parentId: idFrom('lists') },
  { id: idFrom('articles'), name: 'Articles', parentId: null },
  { id: idFrom('articleLists'), name: 'Lists', parentId: idFrom('articles') },
])

test.each([
  ['', ['Reading', 'Articles']],
  ['  Reading   list ', ['Reading', 'Weekend reading lists']],
  ['reading_list', ['Reading', 'Weekend reading lists']],
  ['inbox', []],
])('a search for %j shows %j', (query, names) => {
  const rows = pickerRows(tree, query, () => false)
  expect(rows.map(({ fendle }) => fendle.name)).toEqual(names)
})

test.each([
  [' ', null, null],
  // "article" and "Articles" count as the same name.
  ['article', null, 'articles'],
  ['Inbox', null, null],
  [' Art ', 'Art', 'articles'],
  ['Books', 'Books', 'books'],
  ['reading', null, 'reading'],
  ['Reading list', 'Reading list', 'lists'],
  // "Weekend reading lists" is the first result, but isn't an exact match.
  ['Lists', 'Lists', 'articleLists'],
  ['Choir', 'Choir', null],
])(
  'a search for %j offers a new fendle only if no top-level fendle has that name, and Return selects the best match',
  (query, name, selected) => {
    expect([nameToCreate(tree, query), fendleToTake(tree, query)]).toEqual([name, selected])
  },
)

test('suggests fendles with similar notes, except the Inbox and those that the note is already on', () => {
  const similar = [
    idFrom<FendleId>('inbox'),
    idFrom<FendleId>('books'),
    idFrom<FendleId>('gone'),
    idFrom<FendleId>('lists'),
    idFrom<FendleId>('reading'),
    idFrom<FendleId>('articles'),
  ].map((fendleId, index) => ({ fendleId, noteCount: 6 - index }))
  expect(suggestedFendles(similar, tree, ['books'])).toEqual([
    { id: 'lists', reason: '3 notes like this are here' },
    { id: 'reading', reason: '2 notes like this are here' },
    { id: 'articles', reason: '1 note like this is here' },
  ])
})
