import { expect, test } from 'vitest'
import { spokenParagraphs, wordAt } from './spokenParagraphs'
import type { RecordingWord } from './transcriptWord'

const said = (text: string, speaker?: string): RecordingWord => ({
  text,
  start: 0,
  end: 1,
  speaker,
})
const GAP: RecordingWord = { text: ' ', start: 1, end: 1, type: 'spacing' }
const sentence = (length: number, speaker?: string) =>
  Array.from({ length }, (_, index) => said(index === length - 1 ? 'end.' : 'word', speaker))

const ranges = (words: RecordingWord[], names = {}) =>
  spokenParagraphs(words, names).map(({ start, end, speaker }) => [
    start,
    end,
    speaker && (speaker.name || speaker.numbered),
  ])

test.each([
  ['short speech is one paragraph', sentence(20), [[0, 20, null]]],
  [
    'long speech is split after a sentence and its trailing space',
    [...sentence(30), ...sentence(30), GAP, ...sentence(10)],
    [
      [0, 61, null],
      [61, 71, null],
    ],
  ],
  [
    'speakers without a name are numbered',
    [...sentence(8, 'x'), ...sentence(8, 'y'), ...sentence(8, 'x')],
    [
      [0, 8, 'Speaker 1'],
      [8, 16, 'Ida'],
      [16, 24, 'Speaker 1'],
    ],
  ],
])('%s', (_what, words, paragraphs) => {
  expect(ranges(words, { y: 'Ida' })).toEqual(paragraphs)
})

test.each([
  [-1, -1],
  [0.5, 0],
  [0.9, 2],
  [60, 2],
])('at %d seconds, the current word has the index %d', (seconds, index) => {
  const words = [
    { text: 'Buy', start: 0, end: 0.3 },
    { text: ' ', start: 0.3, end: 0.9, type: 'spacing' },
    { text: 'plums', start: 0.9, end: 1.4 },
  ]
  expect(wordAt(words, seconds)).toBe(index)
})
