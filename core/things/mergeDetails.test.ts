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

test.each([
  ['later', 3, 30],
  ['earlier', 1, 20],
])('keeps the latest reading progress if this device saved %s than another', (_, day, reached) => {
  const at = (page: number, day: number) => ({
    attributes: { progress: { page } },
    attributeMeta: { progress: mark('user', day) },
  })
  const none = { attributes: {}, attributeMeta: {} }
  const [stored, wanted] = [at(20, 2), at(30, day)]
  const merged = mergeDetails({ seen: none, stored, wanted })
  expect(merged).toEqual(reached === 30 ? wanted : stored)
})
