import { expect, test } from 'vitest'
import { mergeDetails } from './mergeDetails'

const mark = (source: string, day = 1) => ({ source, fetchedAt: `2026-03-0${day}T10:00:00Z` })
const page = mark('source_page')
const person = mark('user')

const seen = { attributes: { authors: ['Ann'], pageCount: 9 }, attributeMeta: { authors: page } }
const typed = {
  attributes: { authors: ['Ben'], pageCount: 9 },
  attributeMeta: { authors: person },
}

test.each([
  [
    'keeps typed authors when another detail was added',
    { publisher: 'Ace' },
    { publisher: page },
    ['Ben'],
  ],
  ['keeps typed authors when a page now gives different ones', { authors: ['Cat'] }, {}, ['Ben']],
  [
    'keeps typed authors when the person typed the same ones on another device',
    { authors: ['Ben'] },
    { authors: person },
    ['Ben'],
  ],
  [
    'refuses typed authors when the person typed different ones on another device',
    { authors: ['Cat'] },
    { authors: person },
    null,
  ],
  [
    'refuses typed authors when different ones of unknown origin are stored',
    { authors: ['Cat'] },
    { authors: undefined },
    null,
  ],
])('%s', (_, attributes, marks, authors) => {
  const stored = {
    attributes: { ...seen.attributes, ...attributes },
    attributeMeta: { ...seen.attributeMeta, ...marks },
  }
  const merged = mergeDetails({ seen, stored, wanted: typed })
  expect(merged?.attributes ?? null).toEqual(authors && { ...stored.attributes, authors })
  if (merged) expect(merged.attributeMeta).toEqual({ ...stored.attributeMeta, authors: person })
})

test('removes a cleared detail and keeps all others', () => {
  const wanted = { attributes: { authors: ['Ann'] }, attributeMeta: seen.attributeMeta }
  const stored = { ...seen, attributes: { ...seen.attributes, publisher: 'Ace' } }
  const attributes = { authors: ['Ann'], publisher: 'Ace' }
  expect(mergeDetails({ seen, stored, wanted })?.attributes).toEqual(attributes)
})

const reached = (page: number, day: number) => ({
  attributes: { progress: { page } },
  attributeMeta: { progress: mark('user', day) },
})
const unread = { attributes: {}, attributeMeta: {} }

test.each([
  ['replaces earlier progress from another device', unread, reached(30, 3), 30],
  ['keeps later progress from another device', unread, reached(30, 1), 20],
  [
    'replaces progress the person saw, even if the other device’s clock was ahead',
    reached(20, 2),
    reached(30, 1),
    30,
  ],
])('%s', (_, seen, wanted, page) => {
  const stored = reached(20, 2)
  expect(mergeDetails({ seen, stored, wanted })).toEqual(page === 30 ? wanted : stored)
})
