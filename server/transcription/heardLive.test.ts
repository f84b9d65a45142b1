import { expect, test } from 'vitest'
import { lengthHeardLive } from './heardLive'

test.each([
  [
    'the first half',
    'First half is here. Second half.',
    'Market\n\nFirst half is here.',
    'Second half.',
  ],
  ['all of it', 'Call Anna.', 'Call Anna', ''],
  [
    'all of it, with a typed title and a postscript',
    'Um, call the plumber on Monday.',
    'Call\n\nCall the plumber on Monday.\n\nP.S.',
    '',
  ],
  [
    'corrected words',
    'Buy plumbs and pears for the cake. Then rest.',
    'Buy plums, pears for the big cake.',
    'Then rest.',
  ],
  ['different words', 'The cat sat on the mat.', 'The milk is off.', 'The cat sat on the mat.'],
  [
    'a title with which the transcript begins',
    'Market is closed today.',
    'Market',
    'Market is closed today.',
  ],
  [
    'the beginning of a text without spaces',
    '梅を買うのを忘れないで。梨も。',
    '梅を買うのを忘れないで',
    '梨も。',
  ],
])('finds the rest of a transcript for a note that has %s', (_, transcript, note, rest) => {
  expect(transcript.slice(lengthHeardLive(transcript, note)).replace(/^[\s.。]+/, '')).toBe(rest)
})
