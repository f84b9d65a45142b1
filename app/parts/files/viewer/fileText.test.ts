import { expect, test } from 'vitest'
import { fileText } from './fileText'

const unread = {
  mime: 'image/png',
  extractedText: '',
  description: null,
  readStatus: null,
  readFailureReason: null,
}
const locked = { ...unread, readStatus: 'failed', readFailureReason: 'It is locked.' }

test.each([
  [
    'the detected text',
    { ...unread, extractedText: ' Lease ', description: 'A page' },
    false,
    'Lease',
    'edit',
  ],
  [
    'the description of a picture without text',
    { ...unread, description: 'A lighthouse' },
    false,
    'A lighthouse',
    'edit',
  ],
  [
    'why a picture couldn’t be read, and offers to try again',
    locked,
    false,
    'It is locked.',
    'read again',
  ],
  [
    'why a zip file couldn’t be read',
    { ...locked, mime: 'application/zip' },
    false,
    'It is locked.',
    null,
  ],
  [
    'that a file contains no text',
    { ...unread, readStatus: 'read' },
    true,
    'found nothing',
    'edit',
  ],
  [
    'that a file is still being read',
    { ...unread, readStatus: 'reading' },
    false,
    'No detected text yet.',
    null,
  ],
  ['that AI must be on to read a file', unread, true, 'needs AI processing', null],
])('shows %s', (_, reading, isAiOff, text, action) => {
  const words = fileText(reading, isAiOff)
  expect(words).toMatchObject({ text: expect.stringContaining(text), action })
})
