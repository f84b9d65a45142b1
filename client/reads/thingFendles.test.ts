import { type FendleId, idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { allFendleIdsForNoteRows, fendleIdsForNoteRows } from './fendlesOfNotes'
import { placeFendleMemberships, placeFendleSources, thingFendleChips } from './thingFendles'

const filing = (fendleId: string, sortOrder: number | null, rootName: string) => ({
  fendleId,
  sortOrder,
  rootName,
  name: fendleId,
  leafName: fendleId,
  path: `${rootName} / ${fendleId}`,
  rootId: rootName,
  assignedBy: 'user',
})
const through = (noteId: NoteId, row: ReturnType<typeof filing>) => ({
  ...row,
  noteId,
  noteTitle: noteId,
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
  const chips = thingFendleChips(direct, fromNotes)
  expect(chips.map(({ fendleId }) => fendleId)).toEqual(['zoo', 'attic', 'Élan', 'kitchen'])
  expect(chips[2]).toEqual({
    fendleId: 'Élan',
    name: 'Élan',
    path: 'Home / Élan',
    rootId: 'Home',
    rootName: 'Home',
    assignedBy: 'user',
    source: 'note',
    fromNote: { noteId: 'first', title: 'first', content: null },
  })
  expect(placeFendleMemberships(direct, fromNotes)).toEqual(
    chips.map(({ fendleId, source, fromNote }) => ({ fendleId, source, fromNote })),
  )
})

test('places list their fendles as filed', () => {
  const row = { thingId: idFrom<ThingId>('cafe'), fendleId: idFrom<FendleId>('home') }
  const other = { thingId: idFrom<ThingId>('other'), fendleId: idFrom<FendleId>('home') }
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
    { noteId: idFrom<NoteId>('note'), thingId: idFrom<ThingId>('pan') },
    { noteId: idFrom<NoteId>('note'), thingId: idFrom<ThingId>('book') },
    { noteId: 'bare', thingId: 'book' },
    { noteId: 'nowhere', thingId: 'unfiled' },
  ]
  expect(allFendleIdsForNoteRows(ofNotes, links, ofThings)).toEqual(
    new Map([
      ['note', ['home', 'kitchen', 'shelf']],
      ['bare', ['shelf']],
    ]),
  )
  expect(fendleIdsForNoteRows(links, ofNotes, ofThings)).toEqual(
    new Map([
      ['note', ['home', 'shelf']],
      ['bare', ['shelf']],
    ]),
  )
  expect(ofNotes.get('note')).toEqual(['home'])
})
