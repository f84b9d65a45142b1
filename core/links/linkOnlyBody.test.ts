import { expect, test } from 'vitest'
import { linkOnlyBody } from './linkOnlyBody'

test.each([
  [' http://www.example.com/a/?utm_source=b\n', true],
  ['<https://example.com/a>', true],
  ['[The page](https://example.com/a)', true],
  ['https://example.com/a read this', false],
  ['https://example.com/b', false],
  ['example.com/a', false],
  ['', false],
  [null, false],
])('%j is only the link: %s', (body, isOnlyLink) => {
  expect(linkOnlyBody(body, 'https://example.com/a')).toBe(isOnlyLink)
})

test('returns false for notes without a link', () => {
  expect(linkOnlyBody('https://example.com/a', null)).toBe(false)
  expect(linkOnlyBody('', '')).toBe(false)
})
