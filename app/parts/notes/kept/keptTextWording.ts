import type { KeptText } from '@fendles/client/note-text/keptText'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'

export const KEPT_TEXT_ACTIONS = { keep: 'Keep as my own note', discard: 'Discard' }

const PREVIEW_LENGTH = 80

export function keptTextPreview({ title, body }: Pick<KeptText, 'title' | 'body'>): string {
  const text = markdownToPreviewText(body) || title.trim()
  return text.length > PREVIEW_LENGTH ? `${text.slice(0, PREVIEW_LENGTH).trimEnd()}…` : text
}

/** Null if the note has no title, or if `keptTextPreview` already shows the title. */
export function keptTextNoteTitle({
  title,
  body,
}: Pick<KeptText, 'title' | 'body'>): string | null {
  return (body.trim() && title.trim()) || null
}

/** Stays true if the person can edit the note again later. */
export function whyKeptWording(text: Pick<KeptText, 'reason' | 'title' | 'body'>): string {
  const title = keptTextNoteTitle(text)
  const note = title ? `“${title}”` : 'a shared note'
  switch (text.reason) {
    case 'read_only':
      return `You typed this in ${note}, but by then you could only read it.`
    case 'sharing_paused':
      return `You typed this in ${note}, but its sharing was paused.`
    case 'server_restored':
      return `You typed this in ${note}, but the server has lost that part of the note.`
    default:
      return `You typed this in ${note}, but by then its sharing had changed.`
  }
}
