import { expect, test } from 'vitest'
import { foundPlace } from './foundPlace'

const NOTE = 'Soup for many\n- [ ] buy oat milk\nTomato soup, **hot**\nSoup again'

test.each([
  ['the line with most of the words', 'hot soup', 'soup, **hot'],
  ['the first of equal ones', 'soup', 'Soup'],
  ['the beginning of a word', 'tom', 'Tomato'],
  ['nothing that is said', 'bread', null],
])('a note opens at %s', (_which, query, words) => {
  const place = foundPlace(NOTE, query)
  expect(place && NOTE.slice(place.start, place.end)).toBe(words)
})
