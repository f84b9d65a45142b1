import { expect, test } from 'vitest'
import { deletionQuestion } from './deletionQuestion'

const note = { title: null, content: ' ', recordingCount: 2, otherCount: 0 }
const THE_REST = 'The rest of the note stays.'

test.each([
  [
    'all recordings of an otherwise empty note',
    note,
    2,
    'Delete this note?',
    'It has no text apart from these recordings.',
  ],
  ['one of two recordings', note, 1, 'Delete this recording?', THE_REST],
  [
    'all recordings of a note with only a title',
    { ...note, title: 'Ideas' },
    2,
    'Delete all 2 recordings?',
    THE_REST,
  ],
  [
    'all recordings of a note with a picture or a subnote',
    { ...note, otherCount: 1 },
    2,
    'Delete all 2 recordings?',
    THE_REST,
  ],
  [
    'the recording of a note with text',
    { ...note, content: 'Milk', recordingCount: 1 },
    1,
    'Delete this recording?',
    'The note’s text stays.',
  ],
])('asks the right question before deleting %s', (_what, from, count, title, body) => {
  expect(deletionQuestion(count, from)).toMatchObject({ title, body })
})
