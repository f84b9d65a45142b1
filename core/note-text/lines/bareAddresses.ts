import type { Inline, LinkNode } from '../document'
import { leadingAddress } from '../lexing/lexer'
import { isMark } from '../marks/markNodes'
import { writerMemo } from './writerMemory'

const bareLinkMemo = writerMemo<boolean>(100_000)

const ADDRESS_SIGN = /:\/\/|www\.|@/i
/** A simple address that every Markdown parser recognizes as a link, so it needn't be tested. */
const PLAIN_ADDRESS = /^https?:\/\/[a-z\d](?:[a-z\d./-]*[a-z\d/])?$/
const ADDRESS_START =
  /(?<![a-z])(?:https?|ftp):\/\/|(?<![^\s*_~(])www\.|(?<![\w.+-])(?:mailto:|xmpp:)?[\w.+-]+@/gi

export function mayContainAddress(text: string): boolean {
  return ADDRESS_SIGN.test(text)
}

type AddressSpan = { start: number; end: number; href: string }

export function addressSpans(text: string): AddressSpan[] {
  if (!mayContainAddress(text)) return []
  const spans: AddressSpan[] = []
  for (const { index: start } of text.matchAll(ADDRESS_START)) {
    if (start < (spans.at(-1)?.end ?? 0)) continue
    const address = leadingAddress(text.slice(start))
    if (address) spans.push({ start, end: start + address.raw.length, href: address.href })
  }
  return spans
}

/**
 * Turns bare addresses in a line's text into links, as the Markdown parser does. Returns the same
 * array if there are none.
 */
export function withAddressesAsLinks(nodes: Inline[], isInMark = false): Inline[] {
  let changed = false
  const linked = nodes.flatMap((node, index): Inline[] => {
    if (node.type === 'text') {
      if (!mayContainAddress(node.text)) return [node]
      const previous = nodes[index - 1]
      const followsMarker = previous ? isMark(previous) : isInMark
      const pieces = addressesIn(node.text, followsMarker)
      if (!pieces) return [node]
      changed = true
      return pieces
    }
    if (node.type === 'link' || !('children' in node)) return [node]
    const children = withAddressesAsLinks(node.children, isMark(node))
    if (children === node.children) return [node]
    changed = true
    return [{ ...node, children }]
  })
  return changed ? linked : nodes
}

/** Whether the link can be written as just its address. */
export function isWrittenBare({ title, children, href }: LinkNode): boolean {
  const [label] = children
  if (title || children.length !== 1 || label?.type !== 'text') return false
  const { text } = label
  if (href === text && PLAIN_ADDRESS.test(text)) return true
  if (href !== text && href !== `http://${text}` && href !== `mailto:${text}`) return false
  return bareLinkMemo.remember(`${text}\u0001${href}`, () => {
    const [only, ...others] = addressesIn(text) ?? []
    return others.length === 0 && only?.type === 'link' && only.href === href
  })
}

export function isBareLink(node: Inline): boolean {
  return node.type === 'link' && isWrittenBare(node)
}

/** Null if the text contains no bare address. */
function addressesIn(text: string, followsMarker = false): Inline[] | null {
  // The lexer doesn't recognize "www." right after the marker of an underline or highlight.
  const startsAsText = followsMarker && /^www\./i.test(text)
  const spans = addressSpans(text).filter(({ start }) => start > 0 || !startsAsText)
  if (spans.length === 0) return null
  const nodes: Inline[] = []
  const addWords = (words: string) => words && nodes.push({ type: 'text', text: words })
  let position = 0
  for (const { start, end, href } of spans) {
    addWords(text.slice(position, start))
    nodes.push({ type: 'link', href, children: [{ type: 'text', text: text.slice(start, end) }] })
    position = end
  }
  addWords(text.slice(position))
  return nodes
}
