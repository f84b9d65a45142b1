import type { ImageNode, Inline, LinkNode } from '@fendles/core/note-text/document'
import { lineText } from '@fendles/core/note-text/lineText'
import { analysisOf } from '@fendles/core/note-text/reader'
import { parseInlineText } from '@fendles/core/note-text/reading/inlineReader'
import { needsBlankLineBetween } from '@fendles/core/note-text/separators'
import type { AiPatchOp } from '@fendles/core/wire/aiTransform'

type Link = LinkNode | ImageNode

/**
 * Puts back links, pictures and files that a model has left out although it was told to keep them.
 * A file that the note no longer links to would be deleted. If the new text contains the words of a
 * link exactly once, they become a link again. Otherwise, the link gets a line of its own.
 */
export function restoreLinks(ops: readonly AiPatchOp[]): AiPatchOp[] {
  const kept = new Set(ops.flatMap(({ new_str }) => addressesOf(new_str)))
  return ops.map(({ old_str, new_str }) => {
    let text = new_str
    const unplaced: string[] = []
    for (const link of linesOf(old_str).flatMap((line) => lostFrom(line, kept))) {
      const linked = linkWords(text, link)
      if (linked === null) unplaced.push(lineText([link]))
      else text = linked
    }
    return { old_str, new_str: withLines(text, unplaced) }
  })
}

function linesOf(text: string): Inline[][] {
  return text.split('\n').map((line) => parseInlineText(line).nodes)
}

function addressesOf(text: string): string[] {
  return linesOf(text).flatMap(addressesIn)
}

function addressesIn(nodes: readonly Inline[]): string[] {
  return nodes.flatMap((node) => {
    const inside = 'children' in node ? addressesIn(node.children) : []
    return isLink(node) ? [addressOf(node), ...inside] : inside
  })
}

function lostFrom(nodes: readonly Inline[], kept: ReadonlySet<string>): Link[] {
  return nodes.flatMap((node) => {
    if (isLink(node) && !kept.has(addressOf(node))) return [node]
    return 'children' in node ? lostFrom(node.children, kept) : []
  })
}

/** Makes the words a link again. Null unless `text` has them exactly once, outside other links. */
function linkWords(text: string, link: Link): string | null {
  const words = link.type === 'link' ? lineText(link.children) : ''
  if (words === '') return null
  const whole = new RegExp(`(?<![\\p{L}\\p{N}])${RegExp.escape(words)}(?![\\p{L}\\p{N}])`, 'gu')
  if ([...text.matchAll(whole)].length !== 1) return null
  const linked = text.replace(whole, () => lineText([link]))
  return addressesOf(linked).length > addressesOf(text).length ? linked : null
}

function isLink(node: Inline): node is Link {
  return node.type === 'link' || node.type === 'image'
}

function addressOf(node: Link): string {
  return node.type === 'link' ? node.href : node.src
}

function withLines(text: string, lines: readonly string[]): string {
  if (lines.length === 0) return text
  const last = analysisOf(text).doc.blocks.at(-1)
  if (!last) return lines.join('\n')
  const isApart = needsBlankLineBetween(last, { type: 'paragraph', children: [] })
  return [text, ...(isApart ? [''] : []), ...lines].join('\n')
}
