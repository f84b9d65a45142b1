import type { Inline } from '../document'
import { addressSpans, withAddressesAsLinks } from '../lines/bareAddresses'
import { linksOnceWritten, linkTargets } from '../lines/lineWriter'
import { inlinePlainText, normalizeInlines } from '../tidyInlines'

/**
 * Turns web and email addresses in the text of a line into links, except those that wouldn't be
 * links after the note is saved and loaded again.
 */
export function linkTypedAddresses(line: Inline[]): Inline[] {
  const targets = new Map<string, number>()
  const count = (target: string, more: number) =>
    targets.set(target, (targets.get(target) ?? 0) + more)
  for (const target of linksOnceWritten(maskMarkers(line))) count(target, 1)
  for (const target of linkTargets(line)) count(target, -1)

  const keepLink = (piece: Inline): Inline => {
    if (piece.type !== 'link') return piece
    if ((targets.get(piece.href) ?? 0) <= 0) return { type: 'text', text: inlinePlainText([piece]) }
    count(piece.href, -1)
    return piece
  }
  const linked = (nodes: readonly Inline[]): Inline[] =>
    nodes.flatMap((node) => {
      if (node.type === 'text') return withAddressesAsLinks([node]).map(keepLink)
      if (node.type === 'link' || !('children' in node)) return [node]
      return [{ ...node, children: linked(node.children) }]
    })
  return normalizeInlines(linked(line))
}

/**
 * Replaces "+" and "=" outside of addresses, because they may be written as "\+" and "\=". The
 * parser would read all of "www.a.example\+\+" as an address.
 */
function maskMarkers(nodes: readonly Inline[]): Inline[] {
  return nodes.map((node) => {
    if (node.type === 'text') return { type: 'text', text: maskMarkersInText(node.text) }
    if (node.type === 'link' || !('children' in node)) return node
    return { ...node, children: maskMarkers(node.children) }
  })
}

function maskMarkersInText(text: string): string {
  let masked = ''
  let position = 0
  for (const { start, end } of addressSpans(text)) {
    masked += text.slice(position, start).replace(/[+=]/g, '%') + text.slice(start, end)
    position = end
  }
  return masked + text.slice(position).replace(/[+=]/g, '%')
}
