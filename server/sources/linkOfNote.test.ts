import { expect, test } from 'vitest'
import { linkOfNote } from './linkOfNote'

test.each([
  [
    'the first one in the words',
    null,
    'See https://a.example and https://b.example',
    'https://a.example',
  ],
  ['none', null, 'Only words', null],
  [
    'the one it was saved from, which the words may lack',
    'https://a.example',
    'Bread!',
    'https://a.example',
  ],
  ['others come later', 'https://a.example', 'Saw this. https://b.example', 'https://a.example'],
  ['still being typed', 'https://a.exa', 'See https://a.example/bread', 'https://a.example/bread'],
  ['replaced', 'https://a.example', 'https://b.example', 'https://b.example'],
  ['named', 'https://a.example', '[Bread](https://a.example)', 'https://a.example'],
])('finds the link of a note: %s', (_case, source_url, content, link) => {
  expect(linkOfNote({ source_url, content })).toBe(link)
})
