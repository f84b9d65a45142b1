import { expect, test } from 'vitest'
import { sharedText } from './sharedText'

const link = 'https://example.org/wiki/Berlin'

test.each([
  ['Berlin', '', 'Berlin'],
  ['Berlin', 'Berlin: a city', ''],
  ['Rain', 'Rainbow', 'Rain'],
  ['A  walk', 'Read “A walk”!', ''],
  ['C++', 'Better than C', 'C++'],
  ['C++', 'C++, a language', ''],
  ['🎉', '', '🎉'],
  [link, '', ''],
  [`Read ${link}?utm_source=app`, `Read\n${link}?utm_source=app`, ''],
  ['', 'Party', ''],
])(
  'a share with the title "%s" and the text "%s" becomes a note with the title "%s"',
  (title, text, expected) => {
    expect(sharedText({ title, text, url: link }).title).toBe(expected)
  },
)

test('moves a whole post that was sent as the title into the text', () => {
  const title = 'A long walk along the river. '.repeat(20).trim()
  expect(sharedText({ title, text: '', url: link })).toEqual({
    title: '',
    body: `${title}\n\n${link}`,
  })
})
