import { expect, test } from 'vitest'
import { textHasWholeWords } from './ingredientSearch'

test.each([
  ['Red onions, sliced', 'red onion', true],
  ['tomatoes', 'Tomato', true],
  ['peanut butter', 'pea', false],
  ['oxes', 'ox', false],
  ['onion, red', 'red onion', false],
  ['ＳＡＬＴ', 'salt', true],
  ['anything', ' ', false],
])('%j has the words %j: %s', (text, query, has) => {
  expect(textHasWholeWords(text, query)).toBe(has)
})
