import { readShownBlocks } from '@fendles/core/note-text/nestedBlocks'
import { blocksAsHtml, blocksAsText, escapedHtml } from '@fendles/core/note-text/otherFormats'
import { reindentList } from './reindentList'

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

/**
 * Returns null if the HTML contains no Markdown from a note, or also other text: mail programs keep the Markdown when
 * somebody changes the copied text or writes around it.
 */
export function markdownIn(html: string): string | null {
  if (!html.includes(MARKDOWN_ATTRIBUTE)) return null
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const copied = body.querySelector(`[${MARKDOWN_ATTRIBUTE}]`)
  const markdown = copied?.getAttribute(MARKDOWN_ATTRIBUTE) ?? null
  if (markdown === null) return null
  const { html: unchanged } = clipboardContent({
    forNotes: '',
    forOtherPrograms: reindentList(markdown, ''),
  })
  const { body: original } = new DOMParser().parseFromString(unchanged, 'text/html')
  return lettersIn(body) === lettersIn(original) ? markdown : null
}

/** Programs change spaces and line breaks. */
const lettersIn = ({ textContent }: Element) => textContent.replace(/\s/g, '')
