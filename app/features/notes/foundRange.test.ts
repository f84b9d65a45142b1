import { expect, test } from 'vitest'
import { foundRange } from './foundRange'

const NOTE = 'Soup for many\n- [ ] buy oat milk\nTomato soup, **hot**\nSoup again'

test.each([
  ['the line with the most search terms', 'hot soup', 'soup, **hot'],
  ['the first of several lines that match equally', 'soup', 'Soup'],
  ['a word that begins with the search term', 'tom', 'Tomato'],
  ['no particular place if no word matches', 'bread', null],
])('a note opens at %s', (_which, query, words) => {
  const range = foundRange(NOTE, query)
  expect(range && NOTE.slice(range.start, range.end)).toBe(words)
})
