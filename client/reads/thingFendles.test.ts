import { type FendleId, idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { allFendleIdsForNoteRows, fendleIdsForNoteRows } from './fendlesOfNotes'
import { placeFendleSources } from './thingFendles'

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
    { noteId: idFrom<NoteId>('bare'), thingId: idFrom<ThingId>('book') },
    { noteId: idFrom<NoteId>('nowhere'), thingId: idFrom<ThingId>('unfiled') },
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
