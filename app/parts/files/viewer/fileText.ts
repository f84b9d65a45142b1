import { textReader } from '@fendles/core/files/textReader'
import type { NoteAttachment } from '@fendles/core/wire/attachments'
import { aiOff } from '@fendles/core/wording/aiOff'

type Reading = Pick<
  NoteAttachment,
  'mime' | 'extractedText' | 'isTextCut' | 'description' | 'readStatus' | 'readFailureReason'
>

type FileText = {
  heading: string
  /** Says which part of the file the text is from, if it isn't everything. */
  notice?: string
  text: string
  /** The text to edit. Empty if `text` only says why there is none. */
  words: string
  action: 'edit' | 'read again' | null
}

const ONLY_BEGINNING = 'This is the beginning of the text. Search finds the rest too.'
const FOUND_NOTHING = 'Fendles looked, and found nothing to read here.'

export function fileText(reading: Reading, isAiOff: boolean): FileText {
  const heading = 'Detected text'
  const text = reading.extractedText?.trim()
  if (text) {
    const { isTextCut, readFailureReason, readStatus } = reading
    const notices = [readFailureReason?.trim(), isTextCut && ONLY_BEGINNING].filter(Boolean)
    // Editing would keep the server from reading the rest.
    const action = isTextCut || readStatus === 'reading' ? null : 'edit'
    return { heading, notice: notices.join(' '), text, words: text, action }
  }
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
      return {
        heading,
        notice: reading.readFailureReason ?? '',
        text: FOUND_NOTHING,
        words,
        action: 'edit',
      }
    default: {
      const waiting = isAiOff ? aiOff.needs('Reading text') : 'No detected text yet.'
      return { heading, text: waiting, words, action: null }
    }
  }
}
