import { expect, test } from 'vitest'
import { applyEnrichment } from './applyEnrichment'
import { parseAttributeMeta } from './attributeMeta'
import { attributesForWrite, bookProgressAttributes } from './attributesForWrite'
import { productAvailabilityFrom } from './productAvailability'
import { parseThingAttributes } from './thingAttributes'

test('leaves out only attributes that are invalid for the kind', () => {
  const stored = {
    kind: 'movie_tv',
    authors: ['Le Guin'],
    pageCount: '300',
    shelf: 4,
    genres: null,
  }
  expect(parseThingAttributes('book', stored)).toEqual({
    kind: 'book',
    authors: ['Le Guin'],
    shelf: 4,
  })
  expect(parseThingAttributes('book', '[]')).toEqual({ kind: 'book' })
  const ingredients = [{ text: 'Salt' }, 'Flour', 7]
  expect(parseThingAttributes('recipe', { ingredients }).ingredients).toEqual([
    { text: 'Salt' },
    { text: 'Flour' },
  ])
})

test.each([
  ['attributes without the kind', { kind: 'book', pageCount: 300 }, { pageCount: 300 }],
  ['missing attributes as an empty object', null, {}],
  ['a list as an empty object', ['a'], {}],
])('writes %s', (_name, attributes, written) => {
  expect(attributesForWrite(attributes)).toEqual(written)
})

test.each([
  [
    'keeps the other attributes',
    { kind: 'book', genres: ['a'], progress: { page: 3, percent: 9 } },
    12.9,
    { genres: ['a'], progress: { page: 12, percent: 9 } },
  ],
  ['replaces an invalid value', { progress: [3] }, -4, { progress: { page: 0 } }],
])('%s when the reading progress changes', (_case, attributes, page, written) => {
  expect(bookProgressAttributes(attributes, page)).toEqual(written)
})

test.each([
  ['In Stock', 'in_stock'],
  [' https://www.Schema.org/InStock', 'in_stock'],
  ['pre-order', 'pre_order'],
  ['SOLD_OUT', 'out_of_stock'],
  ['available', null],
  [1, null],
])('parses the availability %j', (value, availability) => {
  expect(productAvailabilityFrom(value)).toBe(availability)
})

test('never overwrites the person’s values with looked-up ones', () => {
  const thing = {
    attributes: { title: 'Mine', year: 1 },
    attributeMeta: parseAttributeMeta({
      title: { source: 'user' },
      year: { source: 'shop' },
      x: 1,
    }),
  }
  const values = { title: 'Theirs', year: null, kind: 'book', brand: undefined }
  const at = new Date(0)
  const mark = { source: 'page', fetchedAt: '1970-01-01T00:00:00.000Z' }

  expect(applyEnrichment({ ...thing, values, source: 'page', at })).toEqual({
    attributes: { title: 'Mine', year: null },
    attributeMeta: { title: { source: 'user', fetchedAt: '' }, year: mark },
    written: ['year'],
    skipped: ['title'],
  })
  expect(applyEnrichment({ ...thing, values, source: 'user', at }).attributes.title).toBe('Theirs')
  expect(thing.attributes).toEqual({ title: 'Mine', year: 1 })
})
