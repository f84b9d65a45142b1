import { expect, test } from 'vitest'
import { linkOnlyBody } from './linkOnlyBody'

const LINK = 'https://example.com/a'

test.each([
  ' http://www.example.com/a/?utm_source=b\n',
  '<https://example.com/a>',
  '[The page](https://example.com/a)',
])('%j is only the note’s link', (body) => {
  expect(linkOnlyBody(body, LINK)).toBe(true)
})

test.each(['https://example.com/a read this', 'https://example.com/b', 'example.com/a', '', null])(
  '%j isn’t only the note’s link',
  (body) => {
    expect(linkOnlyBody(body, LINK)).toBe(false)
  },
)

test('returns false for notes without a link', () => {
  expect(linkOnlyBody('https://example.com/a', null)).toBe(false)
  expect(linkOnlyBody('', '')).toBe(false)
})
