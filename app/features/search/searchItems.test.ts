import { EMPTY_SEARCH_ANSWER, type NoteHit } from '@fendles/client/search/searchAnswer'
import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { FIRST_ROWS, searchItems } from './searchItems'
import { inStableOrder } from './stableOrder'

const note = (id: string): NoteHit => ({
  id: idFrom<NoteId>(id),
  title: id,
  titleHighlights: [],
  snippet: '',
  highlights: [],
  matchedIn: 'title',
  placeLabel: null,
  status: 'active',
  createdAt: '',
  hasOpenTask: false,
  fendleId: null,
})

const person = (name: string) => ({ id: idFrom(name), name, noteCount: 1 })

test('shows the first rows of each section and how many there are', () => {
  const answer = {
    ...EMPTY_SEARCH_ANSWER,
    people: { rows: ['Ada', 'Ben', 'Cleo', 'Dan'].map(person), total: 1204 },
    notes: { rows: [note('soup')], total: 1 },
    shared: {
      rows: [{ id: idFrom<NoteId>('broth'), title: 'Broth', ownerName: null, snippet: null }],
      total: 1,
    },
  }
  const days = { now: new Date(0), zone: 'UTC' }
  const found = {
    answer,
    tasks: [],
    fendles: [{ id: idFrom<FendleId>('warm'), name: 'Food › Soups', sharing: null }],
    conversations: [{ id: 'chat', title: 'Soup', lastWords: null }],
    inFiles: [note('bill')],
    related: [note('stew')],
  }
  const lines = searchItems(found, FIRST_ROWS, days)
  expect(lines.map((line) => ('label' in line ? line.label : line.key))).toEqual([
    'Fendles · 1',
    'fendle:warm',
    'People · 1,204',
    'person:Ada',
    'person:Ben',
    'person:Cleo',
    'Showing 3 of 1,204 people',
    'Notes · 1',
    'note:soup',
    'Shared with you · 1',
    'shared:broth',
    'Files, pages and recordings · 1',
    'note:bill',
    'Chats · 1',
    'conversation:chat',
    'Related · 1',
    'note:stew',
  ])
})

test('keeps a ticked task in its place', () => {
  const rows = ['second', 'new', 'ticked'].map((id) => ({ id }))
  const ids = inStableOrder(rows, ['ticked', 'second', 'gone']).map(({ id }) => id)
  expect(ids).toEqual(['ticked', 'second', 'new'])
})
