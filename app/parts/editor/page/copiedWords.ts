import { blocksAsHtml, blocksAsText, escapedHtml } from '@fendles/core/note-text/otherFormats'
import { parseMarkdown } from '@fendles/core/note-text/reader'

/** What other programs get of copied words: as people see them, with their looks and without. */
export type CopiedWords = { html: string; text: string }

/** What a note's own page reads of them again, so that nothing of their Markdown is lost. */
const MARKDOWN_ATTRIBUTE = 'data-fendles-words'

/** `shown` is what people see; a note gets `own` back. */
export function copiedWords({ shown, own }: { shown: string; own: string }): CopiedWords {
  const { blocks } = parseMarkdown(shown)
  return {
    html: `<div ${MARKDOWN_ATTRIBUTE}="${escapedHtml(own)}">${blocksAsHtml(blocks)}</div>`,
    text: blocksAsText(blocks),
  }
}

/** Null for what was copied anywhere else. */
export function markdownIn(html: string): string | null {
  if (!html.includes(MARKDOWN_ATTRIBUTE)) return null
  const page = new DOMParser().parseFromString(html, 'text/html')
  const copied = page.querySelector(`[${MARKDOWN_ATTRIBUTE}]`)
  return copied?.getAttribute(MARKDOWN_ATTRIBUTE) ?? null
}
