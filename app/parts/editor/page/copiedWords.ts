import { blocksAsHtml, blocksAsText, escapedHtml } from '@fendles/core/note-text/otherFormats'
import { parseMarkdown } from '@fendles/core/note-text/reader'

/** Copied text as other programs get it, with and without formatting. */
type CopiedWords = { html: string; text: string }

/** Contains the original Markdown, so that pasting into a note loses nothing. */
const MARKDOWN_ATTRIBUTE = 'data-fendles-words'

/** `shown` is the visible text for other programs, and `own` the Markdown for notes. */
export function copiedWords({ shown, own }: { shown: string; own: string }): CopiedWords {
  const { blocks } = parseMarkdown(shown)
  return {
    html: `<div ${MARKDOWN_ATTRIBUTE}="${escapedHtml(own)}">${blocksAsHtml(blocks)}</div>`,
    text: blocksAsText(blocks),
  }
}

/** Returns null if the text wasn't copied from a note. */
export function markdownIn(html: string): string | null {
  if (!html.includes(MARKDOWN_ATTRIBUTE)) return null
  const page = new DOMParser().parseFromString(html, 'text/html')
  const copied = page.querySelector(`[${MARKDOWN_ATTRIBUTE}]`)
  return copied?.getAttribute(MARKDOWN_ATTRIBUTE) ?? null
}
