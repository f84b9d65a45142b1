import type { NoteAttachment } from '@fendles/core/wire/attachments'

type Reading = Pick<
  NoteAttachment,
  'extractedText' | 'description' | 'readStatus' | 'readFailureReason'
>

/** What the server read in a file, or saw in a picture, or why it could do neither. Null: nothing yet. */
export function fileWords({ extractedText, description, ...reading }: Reading) {
  const text = extractedText?.trim()
  if (text) return { heading: 'Detected text', text, isRead: true }
  const seen = description?.trim()
  if (seen) return { heading: 'Description', text: seen, isRead: true }
  if (reading.readStatus !== 'failed') return null
  const reason = reading.readFailureReason?.trim() || 'Fendles couldn’t read this file.'
  return { heading: 'Detected text', text: reason, isRead: false }
}
