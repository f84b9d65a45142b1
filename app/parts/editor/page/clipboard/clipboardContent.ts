import { readShownBlocks } from '@fendles/core/note-text/nestedBlocks'
import { blocksAsHtml, blocksAsText } from '@fendles/core/note-text/otherFormats'
import { maskText, unmaskText } from '@fendles/core/values/maskedText'

type ClipboardContent = { html: string; text: string }

/**
 * Contains the original Markdown, so that pasting into a note loses nothing. Mail programs send this attribute along,
 * even if somebody deletes words before sending. So the copied words are the key: once they are changed, nobody can read
 * the Markdown.
 */
const MARKDOWN_ATTRIBUTE = 'data-fendles-copy'

export function clipboardContent(markdown: string): ClipboardContent {
  const blocks = readShownBlocks(markdown)
  return { html: blocksAsHtml(blocks), text: blocksAsText(blocks) }
}

export function withMarkdown(html: string, markdown: string): string {
  return `<div ${MARKDOWN_ATTRIBUTE}="${maskText(markdown, lettersIn(bodyOf(html)))}">${html}</div>`
}

/** Returns null if the HTML contains no Markdown from a note, or if its words were changed since they were copied. */
export function markdownIn(html: string): string | null {
  if (!html.includes(MARKDOWN_ATTRIBUTE)) return null
  const body = bodyOf(html)
  const copied = body.querySelector(`[${MARKDOWN_ATTRIBUTE}]`)?.getAttribute(MARKDOWN_ATTRIBUTE)
  return copied ? unmaskText(copied, lettersIn(body)) : null
}

const bodyOf = (html: string) => new DOMParser().parseFromString(html, 'text/html').body

/** Programs change spaces and line breaks. */
const lettersIn = ({ textContent }: Element) => textContent.replace(/\s/g, '')
