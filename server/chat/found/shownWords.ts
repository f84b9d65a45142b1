import { markdownToPreviewText } from '@fendles/core/note-text/preview'

/** Signs that would give words a look, or make a link or a picture of them. */
const SIGNS = /[\\`*_~[\]<>#|]/g

/** Words of a note or a page as plain words in the Markdown of an answer. */
export function shownWords(text: string): string {
  return escapeWords(markdownToPreviewText(text))
}

export function escapeWords(text: string): string {
  return text.replace(SIGNS, '\\$&')
}
