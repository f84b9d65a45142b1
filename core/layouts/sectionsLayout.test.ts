import { expect, test } from 'vitest'
import { SECTION_IDS } from './barDestination'
import {
  hideSection,
  moveSection,
  orderedSections,
  readSectionsLayout,
  resetSections,
  showSection,
} from './sectionsLayout'

// "planets" is a list that only other versions of the app have.
const chosen = { order: ['books', 'planets', 'all'], hidden: ['all'] }

test('puts lists that the person hasn’t arranged at the end', () => {
  expect(orderedSections({ order: [], hidden: [] }).map(({ id }) => id)).toEqual(SECTION_IDS)
  expect(orderedSections(chosen).slice(0, 3)).toEqual([
    { id: 'books', shown: true },
    { id: 'all', shown: false },
    { id: 'notes', shown: true },
  ])
})

test.each([
  [
    'moved to the front',
    moveSection(chosen, 'all', -1),
    ['all', 'books', 'planets', 'notes'],
    ['all'],
  ],
  [
    'moved to second place among the known ones',
    moveSection(chosen, 'books', 1),
    ['planets', 'all', 'books', 'notes'],
    ['all'],
  ],
  ['hidden', hideSection(chosen, 'books'), ['books', 'planets', 'all', 'notes'], ['all', 'books']],
  ['shown again', showSection(chosen, 'all'), ['books', 'planets', 'all', 'notes'], []],
])('keeps unknown lists when another list is %s', (_case, edit, order, hidden) => {
  if (!edit.ok) throw new Error(edit.reason)
  expect([edit.layout.order.slice(0, 4), edit.layout.hidden]).toEqual([order, hidden])
})

test('moves a list to the end', () => {
  const edit = moveSection(chosen, 'books', 99)
  expect(edit.ok && edit.layout.order.at(-1)).toBe('books')
})

test('refuses to edit unknown lists and newer layouts', () => {
  const newer = readSectionsLayout({ version: 2, ...chosen })
  expect(hideSection(chosen, 'planets')).toEqual({ ok: false, reason: 'not-in' })
  expect([hideSection(newer, 'books'), resetSections(newer)]).toEqual([
    { ok: false, reason: 'read-only' },
    { ok: false, reason: 'read-only' },
  ])
})
