import { expect, test } from 'vitest'
import { lengthHeardLive } from './heardLive'

test.each([
  [
    'the note has the first half',
    'First half is here. Second half.',
    'Market\n\nFirst half is here.',
    'Second half.',
  ],
  ['the note has all of it', 'Call Anna.', 'Call Anna', ''],
  [
    'the note has all of it, a typed title and a postscript',
    'Um, call the plumber on Monday.',
    'Call\n\nCall the plumber on Monday.\n\nP.S.',
    '',
  ],
  [
    'the person has corrected the first sentence',
    'Buy plumbs and pears for the cake. Then rest.',
    'Buy plums, pears for the big cake.',
    'Then rest.',
  ],
  [
    'the note has only other words',
    'The cat sat on the mat.',
    'The milk is off.',
    'The cat sat on the mat.',
  ],
  [
    'the transcript begins with the note’s title',
    'Market is closed today.',
    'Market',
    'Market is closed today.',
  ],
  [
    'the note has the first sentence, in a language without spaces',
    '梅を買うのを忘れないで。梨も。',
    '梅を買うのを忘れないで',
    '梨も。',
  ],
])('finds the part of a transcript that its note lacks if %s', (_, transcript, note, rest) => {
  expect(transcript.slice(lengthHeardLive(transcript, note)).replace(/^[\s.。]+/, '')).toBe(rest)
})
