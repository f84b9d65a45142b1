import { expect, test } from 'vitest'
import { sharedText } from './sharedText'

const link = 'https://example.org/wiki/Berlin'

test.each([
  ['Berlin', '', 'Berlin'],
  ['Berlin', 'Berlin: a city', ''],
  ['Rain', 'Rainbow', 'Rain'],
  ['A  walk', 'Read “A walk”!', ''],
  ['🎉', '', '🎉'],
  [link, '', ''],
  ['', 'Party', ''],
])('"%s" with the text "%s" names the note "%s"', (title, text, expected) => {
  expect(sharedText({ title, text, url: link }).title).toBe(expected)
})
