import { expect, test } from 'vitest'
import { containsWholeWords, foldForMatch, normalizeEntityName } from './textFolding'

test.each([
  ['  Crème \t Brûlée ', 'creme brulee'],
  ['ﬁsh', 'fish'],
  ['Łódź', 'łodz'],
])('the matching name of %j is %j', (name, normalized) => {
  expect(normalizeEntityName(name)).toBe(normalized)
})

test.each([
  ['--New_York, №1!', 'new york 1'],
  ['पानी ❤️', 'पानी'],
  ['…!?', ''],
])('%j folds to %j', (text, folded) => {
  expect(foldForMatch(text)).toBe(folded)
})

test.each([
  ['New York City', 'york', true],
  ['New York', 'new-york', true],
  ['Yorkshire pudding', 'york', false],
  ['New York', 'york new', false],
  ['New York', '?!', false],
  ['', 'york', false],
])('%j holds the words %j: %s', (text, words, holds) => {
  expect(containsWholeWords(text, words)).toBe(holds)
})
