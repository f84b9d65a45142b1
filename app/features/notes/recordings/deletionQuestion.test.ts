import { expect, test } from 'vitest'
import { deletionQuestion } from './deletionQuestion'

const note = { title: null, content: ' ', fileCount: 0, recordingCount: 2 }

test.each([
  ['all recordings of a note without text', note, 2, 'Delete this note?'],
  ['one of two recordings', note, 1, 'Delete this recording?'],
  [
    'all recordings of a note that only has a title',
    { ...note, title: 'Ideas' },
    2,
    'Delete all 2 recordings?',
  ],
  [
    'all recordings of a note with a picture',
    { ...note, fileCount: 1 },
    2,
    'Delete all 2 recordings?',
  ],
])('asks before deleting %s', (_what, from, count, title) => {
  const { question, deletesNote } = deletionQuestion(from, count)
  expect([question.title, deletesNote]).toEqual([title, title === 'Delete this note?'])
})
