import { textReader } from '@fendles/core/files/textReader'
import type { NoteAttachment } from '@fendles/core/wire/attachments'
import { aiOff } from '@fendles/core/wording/aiOff'

type Reading = Pick<
  NoteAttachment,
  'mime' | 'extractedText' | 'description' | 'readStatus' | 'readFailureReason'
>

type FileText = {
  heading: string
  text: string
  /** What the person can do about it. */
  action: 'edit' | 'read again' | null
}

/** What the server read in a file or saw in a picture, or else how its reading stands. */
export function fileText(reading: Reading, isAiOff: boolean): FileText {
  const heading = 'Detected text'
  const text = reading.extractedText?.trim()
  if (text) return { heading, text, action: 'edit' }
  const seen = reading.description?.trim()
  if (seen) return { heading: 'Description', text: seen, action: 'edit' }
  switch (reading.readStatus) {
    case 'failed': {
      const reason = reading.readFailureReason?.trim() || 'Fendles couldn’t read this file.'
      return { heading, text: reason, action: textReader(reading.mime) && 'read again' }
    }
    case 'read':
      return { heading, text: 'Fendles looked, and found nothing to read here.', action: null }
    default: {
      const waiting = isAiOff ? aiOff.needs('Reading text') : 'No detected text yet.'
      return { heading, text: waiting, action: null }
    }
  }
}
