import { isWhiteSpace } from './codePoints'
import { type Inline, mdEqual, type StyledNode } from './document'

const KIND_FLAG = { strong: 1, em: 2, del: 4, underline: 8, highlight: 16 } as const

/**
 * Normalizes nodes, for example by joining two bold ones in a row. Returns the same array if there
 * is nothing to change, as in most cases.
 */
export function tidyInlines(nodes: Inline[]): Inline[] {
  return areTidy(nodes) ? nodes : normalizeInlines(nodes)
}

/** Whether both lists have the same text and formatting. The text may be split into nodes differently. */
export function inlinesEqual(a: Inline[], b: Inline[]): boolean {
  return mdEqual(tidyInlines(a), tidyInlines(b))
}

export function normalizeInlines(nodes: readonly Inline[], kindsAround = 0): Inline[] {
  const tidy: Inline[] = []
  for (const node of nodes) {
    if (isStyled(node)) addStyled(tidy, node, kindsAround)
    else if (node.type === 'link') {
      const { type, href, title, children } = node
      const inner = normalizeInlines(children, kindsAround)
      tidy.push({ type, href, ...(title && { title }), children: inner })
    } else if (node.type === 'image') {
      const { type, src, alt, title } = node
      tidy.push({ type, src, alt, ...(title && { title }) })
    } else add(tidy, node)
  }
  return tidy
}

export function areTidy(nodes: readonly Inline[], kindsAround = 0): boolean {
  let previous: Inline | undefined
  for (const node of nodes) {
    if (!isTidyAfter(previous, node, kindsAround)) return false
    previous = node
  }
  return true
}

export function trimInlineEdges(nodes: Inline[]): Inline[] {
  const tidy = tidyInlines(nodes)
  const first = tidy[0]
  const last = tidy.at(-1)
  if (!startsWithSpace(first) && !endsWithSpace(last)) return tidy
  const trimmed = [...tidy]
  takeLeadingSpace(trimmed)
  takeTrailingSpace(trimmed)
  return trimmed
}

export function inlinePlainText(nodes: readonly Inline[]): string {
  let text = ''
  for (const node of nodes) {
    if (node.type === 'text' || node.type === 'code') text += node.text
    else if (node.type === 'image') text += node.alt
    else if (node.type === 'break') text += '\n'
    else text += inlinePlainText(node.children)
  }
  return text
}

function isStyled(node: Inline): node is StyledNode {
  return node.type in KIND_FLAG
}

function addStyled(tidy: Inline[], node: StyledNode, kindsAround: number): void {
  const kind = KIND_FLAG[node.type]
  if (kindsAround & kind) {
    for (const child of normalizeInlines(node.children, kindsAround)) add(tidy, child)
    return
  }
  const children = normalizeInlines(node.children, kindsAround | kind)
  const before = takeLeadingSpace(children)
  const after = takeTrailingSpace(children)
  add(tidy, { type: 'text', text: before })
  if (children.length > 0) add(tidy, styled(node, children))
  add(tidy, { type: 'text', text: after })
}

function takeLeadingSpace(nodes: Inline[]): string {
  const first = nodes[0]
  if (first?.type !== 'text') return ''
  const text = first.text.trimStart()
  nodes.splice(0, 1, ...textNodeOf(text))
  return first.text.slice(0, first.text.length - text.length)
}

function takeTrailingSpace(nodes: Inline[]): string {
  const last = nodes.at(-1)
  if (last?.type !== 'text') return ''
  const text = last.text.trimEnd()
  nodes.splice(-1, 1, ...textNodeOf(text))
  return last.text.slice(text.length)
}

function textNodeOf(text: string): Inline[] {
  return text === '' ? [] : [{ type: 'text', text }]
}

function styled(node: StyledNode, children: Inline[]): StyledNode {
  const [only] = children
  // In bold italics, the italics are always outside, so that equal lines have equal nodes.
  if (node.type === 'strong' && only?.type === 'em' && children.length === 1) {
    return { type: 'em', children: [{ type: 'strong', children: only.children }] }
  }
  return { ...node, children }
}

/**
 * Adds a node, or merges it into the last one if both have the same formatting. Changing styled nodes in place is safe,
 * because those in `tidy` are always new objects.
 */
function add(tidy: Inline[], node: Inline): void {
  const last = tidy.at(-1)
  if (node.type === 'text' && node.text === '') return
  if (node.type === 'text' && last?.type === 'text') {
    tidy[tidy.length - 1] = { type: 'text', text: last.text + node.text }
  } else if (node.type === 'code' && last?.type === 'code') {
    tidy[tidy.length - 1] = { type: 'code', text: last.text + node.text }
  } else if (isStyled(node) && last && isStyled(last) && isSameStyle(last, node)) {
    for (const child of node.children) add(last.children, child)
  } else {
    tidy.push(node)
  }
}

function isSameStyle(a: StyledNode, b: StyledNode): boolean {
  if (a.type === 'highlight' && b.type === 'highlight') return a.color === b.color
  return a.type === b.type
}

function isTidyAfter(previous: Inline | undefined, node: Inline, kindsAround: number): boolean {
  if (node.type === 'text') return node.text !== '' && previous?.type !== 'text'
  if (node.type === 'code') return previous?.type !== 'code'
  if (node.type === 'image') return node.title !== ''
  if (node.type === 'link') return node.title !== '' && areTidy(node.children, kindsAround)
  if (node.type === 'break') return true
  const kind = KIND_FLAG[node.type]
  const { children } = node
  if (kindsAround & kind || children.length === 0) return false
  if (previous && isStyled(previous) && isSameStyle(previous, node)) return false
  if (startsWithSpace(children[0]) || endsWithSpace(children.at(-1))) return false
  if (node.type === 'strong' && children.length === 1 && children[0]?.type === 'em') return false
  return areTidy(children, kindsAround | kind)
}

function startsWithSpace(node: Inline | undefined): boolean {
  return node?.type === 'text' && isWhiteSpace(node.text.charAt(0))
}

function endsWithSpace(node: Inline | undefined): boolean {
  return node?.type === 'text' && isWhiteSpace(node.text.charAt(node.text.length - 1))
}
