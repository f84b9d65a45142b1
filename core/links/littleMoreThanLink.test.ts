import { expect, test } from 'vitest'
import { littleMoreThanLink } from './littleMoreThanLink'

const LINK = 'https://a.example/page'
const words = (letters: number) => 'x'.repeat(letters)

test.each([
  ['the link', LINK, true],
  ['the link with a long name', `[${words(300)} \\[1\\]](${LINK})`, true],
  ['a few words before and after', `${words(99)} ${LINK}\n\n${words(101)}`, true],
  ['more words', `${words(99)} ${LINK}\n\n${words(102)}`, false],
  ['a long text without it', words(201), false],
])('tells whether a note is little more than a link: %s', (_what, text, expected) => {
  expect(littleMoreThanLink(text, LINK)).toBe(expected)
})
