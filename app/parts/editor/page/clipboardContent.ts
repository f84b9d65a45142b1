import { readShownBlocks } from '@fendles/core/note-text/nestedBlocks'
import { blocksAsHtml, blocksAsText, escapedHtml } from '@fendles/core/note-text/otherFormats'

type ClipboardContent = { html: string; text: string }

/** Contains the original Markdown, so that pasting into a note loses nothing. */
const MARKDOWN_ATTRIBUTE = 'data-fendles-words'

/** Words from the middle of bold text stay bold in other programs. In notes, they look like the text around them. */
export type CopiedMarkdown = { forNotes: string; forOtherPrograms: string }

export function clipboardContent(copied: CopiedMarkdown): ClipboardContent {
  const blocks = readShownBlocks(copied.forOtherPrograms)
  return {
    html: `<div ${MARKDOWN_ATTRIBUTE}="${escapedHtml(copied.forNotes)}">${blocksAsHtml(blocks)}</div>`,
    text: blocksAsText(blocks),
  }
}

/** Returns null if the HTML contains no Markdown from a note. */
export function markdownIn(html: string): string | null {
  if (!html.includes(MARKDOWN_ATTRIBUTE)) return null
  const page = new DOMParser().parseFromString(html, 'text/html')
  const copied = page.querySelector(`[${MARKDOWN_ATTRIBUTE}]`)
  return copied?.getAttribute(MARKDOWN_ATTRIBUTE) ?? null
}
