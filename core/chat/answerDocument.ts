import type { FindKnownAddress } from '../links/knownAddresses'
import { noteIdOfAddress } from '../links/noteLinks'
import { addressKey, sameAddress } from '../links/webAddress'
import { openFenceAfter } from '../note-text/codeFence'
import type { Inline, NestedBlock } from '../note-text/document'
import { mapLines } from '../note-text/mapLines'
import { readNestedBlocks } from '../note-text/nestedBlocks'
import { blocksAsText } from '../note-text/otherFormats'
import { inlinePlainText } from '../note-text/tidyInlines'
import { withoutCitationTags } from './citationTags'

/**
 * Splits Markdown at paragraph ends. While an answer grows, only its last part changes, so the others needn't be
 * parsed and drawn again.
 */
export function answerParts(markdown: string): string[] {
  const parts: string[] = []
  let lines: string[] = []
  let fence: string | null = null
  for (const line of markdown.split('\n')) {
    // Indented lines still belong to the list above.
    if (fence === null && lines.at(-1) === '' && /^\S/.test(line)) {
      parts.push(lines.join('\n').trimEnd())
      lines = []
    }
    fence = openFenceAfter(line, fence)
    lines.push(line)
  }
  return [...parts, lines.join('\n').trimEnd()].filter((part) => part !== '')
}

/** An answer as plain text for the clipboard, so that a copied password contains no Markdown escapes. */
export function answerPlainText(text: string): string {
  const blocks = readNestedBlocks(withoutCitationTags(text))
  return blocksAsText(blocks.map((block) => mapLines(block, withAddresses)))
}

function withAddresses(inlines: readonly Inline[]): Inline[] {
  return inlines.flatMap((inline): Inline[] => {
    if (!('children' in inline)) return [inline]
    const link = { ...inline, children: withAddresses(inline.children) }
    const isNamed =
      inline.type === 'link' && !sameAddress(inlinePlainText(inline.children), inline.href)
    if (!isNamed || addressKey(inline.href) === null) return [link]
    return [link, { type: 'text', text: ` (${inline.href})` }]
  })
}

/**
 * Unknown links become plain text, and images are never loaded. A malicious page could have made the model write the
 * person's data into their addresses.
 */
export function readAnswerPart(markdown: string, findKnown: FindKnownAddress): NestedBlock[] {
  return readNestedBlocks(markdown).map((block) =>
    mapLines(block, (inlines) => safeInlines(inlines, findKnown)),
  )
}

function safeInlines(inlines: readonly Inline[], findKnown: FindKnownAddress): Inline[] {
  return inlines.flatMap((inline): Inline[] => {
    switch (inline.type) {
      case 'image':
        return inline.alt ? [{ type: 'text', text: inline.alt }] : []
      case 'link': {
        const children = safeInlines(inline.children, findKnown)
        const isNote = noteIdOfAddress(inline.href) !== null
        const href = isNote ? inline.href : findKnown(inline.href)
        return href === null ? children : [{ ...inline, href, children }]
      }
      case 'text':
      case 'code':
      case 'break':
        return [inline]
      default:
        return [{ ...inline, children: safeInlines(inline.children, findKnown) }]
    }
  })
}
