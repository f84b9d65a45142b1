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
  /** The text to edit. Empty if `text` only says why there is none. */
  words: string
  action: 'edit' | 'read again' | null
}

const FOUND_NOTHING = 'Fendles looked, and found nothing to read here.'

export function fileText(reading: Reading, isAiOff: boolean): FileText {
  const heading = 'Detected text'
  const text = reading.extractedText?.trim()
  if (text) return { heading, text, words: text, action: 'edit' }
  const description = reading.description?.trim()
  if (description) {
    return { heading: 'Description', text: description, words: description, action: 'edit' }
  }
  const words = ''
  switch (reading.readStatus) {
    case 'failed': {
      const reason = reading.readFailureReason?.trim() || 'Fendles couldn’t read this file.'
      return { heading, text: reason, words, action: textReader(reading.mime) && 'read again' }
    }
    case 'read':
      // Offers editing, because the person may have deleted the text and want to write it again.
      return { heading, text: FOUND_NOTHING, words, action: 'edit' }
    default: {
      const waiting = isAiOff ? aiOff.needs('Reading text') : 'No detected text yet.'
      return { heading, text: waiting, words, action: null }
    }
  }
}
