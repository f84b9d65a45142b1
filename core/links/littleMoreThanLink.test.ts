import { expect, test } from 'vitest'
import { littleMoreThanLink } from './littleMoreThanLink'

const LINK = 'https://a.example/page'
const words = (letters: number) => 'x'.repeat(letters)

test.each([
  ['only the link', LINK, true],
  ['only the link, which has a long name,', `[${words(300)} \\[1\\]](${LINK})`, true],
  ['200 more characters', `${words(99)} ${LINK}\n\n${words(101)}`, true],
  ['201 more characters', `${words(99)} ${LINK}\n\n${words(102)}`, false],
  ['201 characters without a link', words(201), false],
])('a note with %s is little more than a link: $2', (_what, text, expected) => {
  expect(littleMoreThanLink(text, LINK)).toBe(expected)
})
