import { expect, test } from 'vitest'
import { foundRange } from './foundRange'

const NOTE = 'Soup for many\n- [ ] buy oat milk\nTomato soup, **hot**\nSoup again for lunch'

test.each([
  ['the line with the most search terms', 'hot soup', 'soup, **hot'],
  ['the first of several lines that match equally', 'soup', 'Soup'],
  ['a word that begins with the search term', 'tom', 'Tomato'],
  ['no particular place if no word matches', 'bread', null],
  ['its beginning if the title has all the words', 'lunch', null],
])('a note opens at %s', (_which, query, words) => {
  const range = foundRange({ title: 'Hot lunch', content: NOTE }, query)
  expect(range && NOTE.slice(range.start, range.end)).toBe(words)
})
