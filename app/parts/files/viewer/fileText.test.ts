import { expect, test } from 'vitest'
import { fileText } from './fileText'

const unread = {
  mime: 'image/png',
  extractedText: '',
  isTextCut: false,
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

test('says how much of a book was read, and doesn’t offer to edit a text that isn’t all there', () => {
  const readFailureReason = 'Fendles has read 119 of 352 pages.'
  const book = { ...unread, extractedText: 'Call', readStatus: 'read', readFailureReason }
  expect(fileText(book, false)).toMatchObject({ notice: readFailureReason, action: 'edit' })
  expect(fileText({ ...book, readStatus: 'reading' }, false)).toMatchObject({ action: null })
  expect(fileText({ ...book, isTextCut: true }, false)).toMatchObject({
    notice: `${readFailureReason} This is the beginning of the text. Search finds the rest too.`,
    action: null,
  })
})
