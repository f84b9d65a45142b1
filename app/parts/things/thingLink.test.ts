import { expect, test, vi } from 'vitest'
import { testNote, testThing } from './testThing'
import { thingLink } from './thingLink'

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
const OF_NOTE = 'https://a.example/1'

test('uses a thing’s own link if its notes were deleted', () => {
  const thing = testThing('other', { url: 'https://app.example' })
  expect(thingLink({ thing, notes: [] })).toBe('https://app.example')
})

test.each([
  [
    'a product to its shop page',
    testThing('product', { productUrl: 'https://shop.example/kettle' }),
    'https://shop.example/kettle',
  ],
  [
    'a product without a web address to the page of its note',
    testThing('product', { productUrl: 'fendles://note/1' }),
    OF_NOTE,
  ],
  [
    'a thing of kind “other” to the page of its note',
    testThing('other', { url: 'https://app.example' }),
    OF_NOTE,
  ],
  ['a person to the page of their note', testThing('person'), OF_NOTE],
  [
    'a film to its page',
    testThing('movie_tv', { tmdbId: ' 603 ', subtype: 'film' }),
    'https://films.example/movie/603',
  ],
  [
    'a series to its page',
    testThing('movie_tv', { tmdbId: '603', subtype: 'series' }),
    'https://films.example/tv/603',
  ],
  [
    'a film with an invalid id to nothing',
    testThing('movie_tv', { tmdbId: '6a', subtype: 'film' }),
    null,
  ],
  ['a film or series of unknown type to nothing', testThing('movie_tv', { tmdbId: '603' }), null],
  [
    'a book to its page',
    testThing('book', { googleBooksId: 'abcd_1' }),
    'https://books.example/books?id=abcd_1',
  ],
  [
    'a book without a valid id to the page for its ISBN',
    testThing('book', { googleBooksId: 'abc', isbn13: '978', isbn10: '080442957x' }),
    'https://books.example/books?vid=ISBN080442957x',
  ],
  ['a book without an id or ISBN to nothing', testThing('book'), null],
])('links %s', (_which, thing, link) => {
  expect(thingLink({ thing, notes })).toBe(link)
})
