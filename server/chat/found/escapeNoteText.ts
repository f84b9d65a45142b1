import { lineText } from '@fendles/core/note-text/lineText'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { textNodes } from '@fendles/core/note-text/textNodes'

export function escapeNoteText(text: string): string {
  return escapePlainText(markdownToPreviewText(text))
}

/** Escapes Markdown, so that the text is shown as written. Web and email addresses become links. */
export function escapePlainText(text: string): string {
  return lineText(textNodes(text))
}
