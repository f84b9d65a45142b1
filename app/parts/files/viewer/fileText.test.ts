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
  [{ ...unread, extractedText: ' Lease ', description: 'A page' }, false, 'Lease', 'edit'],
  [{ ...unread, description: 'A lighthouse' }, false, 'A lighthouse', 'edit'],
  [locked, false, 'It is locked.', 'read again'],
  [{ ...locked, mime: 'application/zip' }, false, 'It is locked.', null],
  [{ ...unread, readStatus: 'read' }, true, 'found nothing', 'edit'],
  [{ ...unread, readStatus: 'reading' }, false, 'No detected text yet.', null],
  [unread, true, 'needs AI processing', null],
])('shows "$2" with the action: $3', (reading, isAiOff, text, action) => {
  const words = fileText(reading, isAiOff)
  expect(words).toMatchObject({ text: expect.stringContaining(text), action })
})
