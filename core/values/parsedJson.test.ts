import { expect, test } from 'vitest'
import { parsedJson } from './parsedJson'

test.each([
  ['', null],
  [' \n', null],
  ['{', null],
  ['null', null],
  ['{"a":1}', { a: 1 }],
  [undefined, null],
  [5, 5],
])('parses %j as %j', (stored, value) => {
  expect(parsedJson(stored)).toEqual(value)
})
