import { expect, test } from 'vitest'
import { deletionQuestion } from './deletionQuestion'

const note = { title: null, content: ' ', recordingCount: 2, otherCount: 0 }
const ONE_FOR_GOOD = 'A deleted recording can’t be restored later.'
const MANY_FOR_GOOD = 'Deleted recordings can’t be restored later.'

test.each([
  [
    'all recordings of an otherwise empty note',
    note,
    2,
    'Delete this note?',
    'It has no text apart from these recordings. Bo will no longer see this note.',
  ],
  [
    'one of two recordings',
    note,
    1,
    'Delete this recording?',
    `The rest of the note stays. ${ONE_FOR_GOOD}`,
  ],
  [
    'all recordings of a note with only a title',
    { ...note, title: 'Ideas' },
    2,
    'Delete all 2 recordings?',
    `The rest of the note stays. ${MANY_FOR_GOOD}`,
  ],
  [
    'all recordings of a note with a picture or a subnote',
    { ...note, otherCount: 1 },
    2,
    'Delete all 2 recordings?',
    `The rest of the note stays. ${MANY_FOR_GOOD}`,
  ],
  [
    'the recording of a note with text',
    { ...note, content: 'Milk', recordingCount: 1 },
    1,
    'Delete this recording?',
    `The note’s text stays. ${ONE_FOR_GOOD}`,
  ],
])('asks the right question before deleting %s', (_what, from, count, title, body) => {
  expect(deletionQuestion(count, from, 'Bo will no longer see this note.')).toMatchObject({
    title,
    body,
  })
})
