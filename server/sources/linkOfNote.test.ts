import { expect, test } from 'vitest'
import { linkOfNote } from './linkOfNote'

test.each([
  [
    'uses the first link in the text',
    null,
    'See https://a.example and https://b.example',
    'https://a.example',
  ],
  ['returns null if there is no link', null, 'Only words', null],
  [
    'keeps the saved link if the text never contained it',
    'https://a.example',
    'Bread!',
    'https://a.example',
  ],
  [
    'keeps the saved link if another one is added to the text',
    'https://a.example',
    'Saw this. https://b.example',
    'https://a.example',
  ],
  [
    'replaces a saved link that was still being typed',
    'https://a.exa',
    'See https://a.example/bread',
    'https://a.example/bread',
  ],
  [
    'replaces the saved link if the text now consists of another one',
    'https://a.example',
    'https://b.example',
    'https://b.example',
  ],
  [
    'keeps the saved link if it now has a label',
    'https://a.example',
    '[Bread](https://a.example)',
    'https://a.example',
  ],
])('%s', (_name, source_url, content, link) => {
  expect(linkOfNote({ source_url, content })).toBe(link)
})
