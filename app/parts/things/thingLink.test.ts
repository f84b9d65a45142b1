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
    testThing('product', { productUrl: 'https://shop.example/kettle' }),
    'https://shop.example/kettle',
  ],
  [testThing('product', { productUrl: 'fendles://note/1' }), OF_NOTE],
  [testThing('other', { url: 'https://app.example' }), OF_NOTE],
  [testThing('person'), OF_NOTE],
  [testThing('movie_tv', { tmdbId: ' 603 ', subtype: 'film' }), 'https://films.example/movie/603'],
  [testThing('movie_tv', { tmdbId: '603', subtype: 'series' }), 'https://films.example/tv/603'],
  [testThing('movie_tv', { tmdbId: '6a', subtype: 'film' }), null],
  [testThing('movie_tv', { tmdbId: '603' }), null],
  [testThing('book', { googleBooksId: 'abcd_1' }), 'https://books.example/books?id=abcd_1'],
  [
    testThing('book', { googleBooksId: 'abc', isbn13: '978', isbn10: '080442957x' }),
    'https://books.example/books?vid=ISBN080442957x',
  ],
  [testThing('book'), null],
])('links a thing to $1 (case %#)', (thing, link) => {
  expect(thingLink({ thing, notes })).toBe(link)
})
