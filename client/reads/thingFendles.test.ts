import { expect, test } from 'vitest'
import { allCategoryIdsForItemRows, categoryIdsForItemRows } from './fendlesOfNotes'
import { objectFendleChips, placeFendleMemberships, placeFendleSources } from './thingFendles'

const filing = (categoryId: string, sortOrder: number | null, rootName: string) => ({
  categoryId,
  sortOrder,
  rootName,
  name: categoryId,
  leafName: categoryId,
  path: `${rootName} / ${categoryId}`,
  rootId: rootName,
  assignedBy: 'user',
})
const through = (noteItemId: string, row: ReturnType<typeof filing>) => ({
  ...row,
  noteItemId,
  noteTitle: noteItemId,
  noteContent: null,
})

test('own fendles and those of notes stand in the order of the tree, each once', () => {
  const direct = [filing('kitchen', 1, 'home'), filing('zoo', null, 'Travel')]
  const fromNotes = [
    through('first', filing('Élan', 1, 'Home')),
    through('second', filing('Élan', 1, 'Home')),
    through('first', filing('kitchen', 1, 'home')),
    through('first', filing('attic', 1, 'HOME')),
  ]
  const chips = objectFendleChips(direct, fromNotes)
  expect(chips.map(({ categoryId }) => categoryId)).toEqual(['zoo', 'attic', 'Élan', 'kitchen'])
  expect(chips[2]).toEqual({
    categoryId: 'Élan',
    name: 'Élan',
    path: 'Home / Élan',
    rootId: 'Home',
    rootName: 'Home',
    assignedBy: 'user',
    source: 'note',
    fromNote: { itemId: 'first', title: 'first', content: null },
  })
  expect(placeFendleMemberships(direct, fromNotes)).toEqual(
    chips.map(({ categoryId, source, fromNote }) => ({ categoryId, source, fromNote })),
  )
})

test('places list their fendles as filed', () => {
  const row = { entityId: 'cafe', categoryId: 'home' }
  const other = { entityId: 'other', categoryId: 'home' }
  expect(placeFendleSources([row], [row, row, other], ['empty'])).toEqual(
    new Map([
      ['empty', { direct: [], fromNotes: [] }],
      ['cafe', { direct: ['home'], fromNotes: ['home', 'home'] }],
      ['other', { direct: [], fromNotes: ['home'] }],
    ]),
  )
})

test('notes take the fendles of their things', () => {
  const ofNotes = new Map([['note', ['home']]])
  const ofThings = new Map([
    ['pan', ['home', 'kitchen']],
    ['book', ['shelf']],
  ])
  const links = [
    { itemId: 'note', entityId: 'pan' },
    { itemId: 'note', entityId: 'book' },
    { itemId: 'bare', entityId: 'book' },
    { itemId: 'nowhere', entityId: 'unfiled' },
  ]
  expect(allCategoryIdsForItemRows(ofNotes, links, ofThings)).toEqual(
    new Map([
      ['note', ['home', 'kitchen', 'shelf']],
      ['bare', ['shelf']],
    ]),
  )
  expect(categoryIdsForItemRows(links, ofNotes, ofThings)).toEqual(
    new Map([
      ['note', ['home', 'shelf']],
      ['bare', ['shelf']],
    ]),
  )
  expect(ofNotes.get('note')).toEqual(['home'])
})
