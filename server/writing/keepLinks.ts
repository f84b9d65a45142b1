import type { ImageNode, Inline, LinkNode } from '@fendles/core/note-text/document'
import { lineText } from '@fendles/core/note-text/lineText'
import { parseMarkdownReadOnly } from '@fendles/core/note-text/reader'
import { parseInlineText } from '@fendles/core/note-text/reading/inlineReader'
import { needsBlankLineBetween } from '@fendles/core/note-text/separators'
import type { AiPatchOp } from '@fendles/core/wire/aiTransform'

/**
 * Models leave out pictures, files and links, although they are told to keep them. Without its link a
 * file is deleted with the words around it, so each edit puts back what it lost, on lines of its own.
 */
export function keepLinks(ops: readonly AiPatchOp[]): AiPatchOp[] {
  const kept = new Set(ops.flatMap(({ new_str }) => linesOf(new_str).flatMap(addressesIn)))
  return ops.map(({ old_str, new_str }) => {
    const lost = linesOf(old_str).flatMap((line) => lostFrom(line, kept))
    return { old_str, new_str: withLines(new_str, lost) }
  })
}

/** The nodes of each line. */
function linesOf(text: string): Inline[][] {
  return text.split('\n').map((line) => parseInlineText(line).nodes)
}

function addressesIn(nodes: readonly Inline[]): string[] {
  return nodes.flatMap((node) => {
    const inside = 'children' in node ? addressesIn(node.children) : []
    return isLink(node) ? [addressOf(node), ...inside] : inside
  })
}

function lostFrom(nodes: readonly Inline[], kept: ReadonlySet<string>): string[] {
  return nodes.flatMap((node) => {
    if (isLink(node) && !kept.has(addressOf(node))) return [lineText([node])]
    return 'children' in node ? lostFrom(node.children, kept) : []
  })
}

function isLink(node: Inline): node is LinkNode | ImageNode {
  return node.type === 'link' || node.type === 'image'
}

function addressOf(node: LinkNode | ImageNode): string {
  return node.type === 'link' ? node.href : node.src
}

function withLines(text: string, lines: readonly string[]): string {
  if (lines.length === 0) return text
  const last = parseMarkdownReadOnly(text).doc.blocks.at(-1)
  if (!last) return lines.join('\n')
  const isApart = needsBlankLineBetween(last, { type: 'paragraph', children: [] })
  return [text, ...(isApart ? [''] : []), ...lines].join('\n')
}
