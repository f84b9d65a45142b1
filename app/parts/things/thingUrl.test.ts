import { expect, test, vi } from 'vitest'
import { testNote, testThing } from './testThing'
import { thingUrl } from './thingUrl'

vi.mock(import('../../base/config/buildConfig'), async (original) => ({
  ...(await original()),
  BOOK_PAGES_URL: 'https://books.example/',
  FILM_PAGES_URL: 'https://films.example',
}))

const notes = [
  testNote('none'),
  testNote('bad', { sourceUrl: 'javascript:alert(1)' }),
  testNote('first', { sourceUrl: ' https://a.example/1 ' }),
  testNote('second', { sourceUrl: 'https://a.example/2' }),
]
const NOTE_SOURCE = 'https://a.example/1'

test('uses a thing’s own link if its notes were deleted', () => {
  const thing = testThing('other', { url: 'https://app.example' })
  expect(thingUrl({ thing, notes: [] })).toBe('https://app.example')
})

test.each([
  [
    'links a product to its shop page',
    testThing('product', { productUrl: 'https://shop.example/kettle' }),
    'https://shop.example/kettle',
  ],
  [
    'links a product without a web address to the source of its note',
    testThing('product', { productUrl: 'fendles://note/1' }),
    NOTE_SOURCE,
  ],
  [
    'links a thing of kind “other” to the source of its note, although it has a link itself',
    testThing('other', { url: 'https://app.example' }),
    NOTE_SOURCE,
  ],
  ['links a person to the source of their note', testThing('person'), NOTE_SOURCE],
  [
    'links a film to its page',
    testThing('movie_tv', { tmdbId: ' 603 ', subtype: 'film' }),
    'https://films.example/movie/603',
  ],
  [
    'links a series to its page',
    testThing('movie_tv', { tmdbId: '603', subtype: 'series' }),
    'https://films.example/tv/603',
  ],
  [
    'doesn’t link a film with an invalid id',
    testThing('movie_tv', { tmdbId: '6a', subtype: 'film' }),
    null,
  ],
  [
    'doesn’t link a film that could also be a series',
    testThing('movie_tv', { tmdbId: '603' }),
    null,
  ],
  [
    'links a book to its page',
    testThing('book', { googleBooksId: 'abcd_1' }),
    'https://books.example/books?id=abcd_1',
  ],
  [
    'links a book without a valid id to the page for its ISBN',
    testThing('book', { googleBooksId: 'abc', isbn13: '978', isbn10: '080442957x' }),
    'https://books.example/books?vid=ISBN080442957x',
  ],
  ['doesn’t link a book without an id or ISBN', testThing('book'), null],
])('%s', (_title, thing, link) => {
  expect(thingUrl({ thing, notes })).toBe(link)
})
