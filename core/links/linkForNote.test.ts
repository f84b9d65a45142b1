import { expect, test } from 'vitest'
import { linkForNote } from './linkForNote'

test.each([
  ['See https://a.example/b', 'https://a.example/b'],
  // Exported notes have a backslash before "<".
  ['See https://\\<server>/b', null],
])('the link of “%s” is %s', (content, link) => {
  expect(linkForNote({ content })).toBe(link)
})
