import { blocksAsHtml, blocksAsText, escapedHtml } from '@fendles/core/note-text/otherFormats'
import { parseMarkdown } from '@fendles/core/note-text/reader'

/** Copied text as other programs get it, with and without formatting. */
type ClipboardContent = { html: string; text: string }

/** Contains the original Markdown, so that pasting into a note loses nothing. */
const MARKDOWN_ATTRIBUTE = 'data-fendles-words'

/** Both are Markdown. `shown` is converted for other programs, and `own` is what notes get when it is pasted. */
export function clipboardContent({ shown, own }: { shown: string; own: string }): ClipboardContent {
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
