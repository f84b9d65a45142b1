import { expect, test } from 'vitest'
import { littleMoreThanLink } from './littleMoreThanLink'

const LINK = 'https://a.example/page'
const letters = (count: number) => 'x'.repeat(count)

test.each([
  ['only the link', LINK],
  ['only the link, which has a long name,', `[${letters(300)} \\[1\\]](${LINK})`],
  ['the link and 200 characters', `${letters(99)} ${LINK}\n\n${letters(101)}`],
])('a note with %s is little more than a link', (_what, text) => {
  expect(littleMoreThanLink(text, LINK)).toBe(true)
})

test.each([
  ['the link and 201 characters', `${letters(99)} ${LINK}\n\n${letters(102)}`],
  ['201 characters and no link', letters(201)],
])('a note with %s is more than a link', (_what, text) => {
  expect(littleMoreThanLink(text, LINK)).toBe(false)
})
