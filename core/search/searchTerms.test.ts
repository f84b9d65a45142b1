import { expect, test } from 'vitest'
import { readSearchTerms } from './searchTerms'

test.each([
  ['"apple pie"', '"apple"* AND "pie"*', []],
  ['milk OR (tea* NEAR', '"milk"* AND "or"* AND "tea"* AND "near"*', []],
  ['content:-x ^', '"content  x"*', []],
  ['東京 tower', '"tower"*', ['東京']],
  [' ?! ', null, ['?!']],
  ['  ', null, []],
])('turns “%s” into search terms', (text, match, inside) => {
  expect(readSearchTerms(text)).toMatchObject({ match, inside })
})
