import { expect, test } from 'vitest'
import { readSearchWords } from './searchWords'

test.each([
  ['"apple pie"', '"apple"* "pie"*', []],
  ['milk OR (tea* NEAR', '"milk"* "or"* "tea"* "near"*', []],
  ['content:-x ^', '"content  x"*', []],
  ['東京 tower', '"tower"*', ['東京']],
  [' ?! ', null, ['?!']],
  ['  ', null, []],
])('%s', (text, match, inside) => {
  expect(readSearchWords(text)).toMatchObject({ match, inside })
})
