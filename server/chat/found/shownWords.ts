import { lineText } from '@fendles/core/note-text/lineText'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { textNodes } from '@fendles/core/note-text/textNodes'

/** Words of a note as plain words in the Markdown of an answer. */
export function shownWords(text: string): string {
  return plainWords(markdownToPreviewText(text))
}

/** Words that are no Markdown, in that of an answer. Their addresses are links. */
export function plainWords(text: string): string {
  return lineText(textNodes(text))
}
