import { firstCodePoint, lastCodePoint } from '../codePoints'
import type { Inline, TextNode } from '../document'
import { openerAfter } from '../marks/markNodes'
import { findMarkSpans, type MarkPiece, mayContainMarks } from '../marks/markSpans'
import { addressSpans, isWrittenBare } from './bareAddresses'

/**
 * For each text, which runs of "+" or "=" to escape, because they would be read as underlines or
 * highlights. Runs are numbered from 0: in "C++ is ++fun++", these are the runs 1 and 2.
 */
export type PairingRuns = ReadonlyMap<TextNode, ReadonlySet<number>>

type Edges = { first: string; last: string }
type Level = { markBits: number; plainLinks?: boolean; inLink?: boolean }
type Origin = { node: TextNode; offset: number } | null

export const MARK_RUN = /\+{2,}|={2,}/g

export function findPairingRuns(nodes: readonly Inline[], level: Level): PairingRuns | null {
  if (!holdsRunsAtThisLevel(nodes)) return null
  const pieces: MarkPiece[] = []
  const origins: Origin[] = []
  splitIntoPieces(nodes, level, (piece, origin) => {
    pieces.push(piece)
    origins.push(origin)
  })
  const spans = findMarkSpans(pieces, level.markBits)
  if (spans.length === 0) return null
  const pairing = new Map<TextNode, Set<number>>()
  const runNumbers = new Map<TextNode, Map<number, number>>()
  for (const { piece, at } of spans.flatMap(({ open, close }) => [open, close])) {
    const origin = origins[piece]
    if (!origin) continue
    const numbers = runNumbers.get(origin.node) ?? numberedRuns(origin.node.text)
    runNumbers.set(origin.node, numbers)
    const number = numbers.get(origin.offset + at)
    const runs = pairing.get(origin.node) ?? new Set()
    if (number !== undefined) pairing.set(origin.node, runs.add(number))
  }
  return pairing
}

export function containsMarks(text: string): boolean {
  if (!mayContainMarks(text)) return false
  const pieces = piecesOfText(text, true).map(({ piece }) => piece)
  return findMarkSpans(pieces).length > 0
}

/**
 * The first and last characters of a node in Markdown: "[" and ")" for a link. Emphasis markers
 * don't count, so `**bold**` has "b" and "d".
 */
export function edgesOf(node: Inline): Edges {
  switch (node.type) {
    case 'text':
      return textEdges(node.text)
    case 'strong':
    case 'em':
    case 'del': {
      const { first, last } = edgesOfLine(node.children)
      return first && last ? { first, last } : { first: '*', last: '*' }
    }
    case 'underline':
      return { first: '+', last: '+' }
    case 'highlight':
      return { first: '=', last: '=' }
    case 'link': {
      const [label] = node.children
      if (label?.type === 'text' && isWrittenBare(node)) return textEdges(label.text)
      return BRACKETED_LINK
    }
    case 'code':
      return { first: '`', last: '`' }
    case 'image':
      return { first: '!', last: ')' }
    case 'break':
      return { first: '<', last: '>' }
  }
}

const BRACKETED_LINK: Edges = { first: '[', last: ')' }

function edgesOfLine(nodes: readonly Inline[]): Edges {
  const edges = nodes.map(edgesOf)
  return {
    first: edges.find(({ first }) => first)?.first ?? '',
    last: edges.findLast(({ last }) => last)?.last ?? '',
  }
}

function textEdges(text: string): Edges {
  return { first: firstCodePoint(text), last: lastCodePoint(text) }
}

function holdsRunsAtThisLevel(nodes: readonly Inline[]): boolean {
  return nodes.some((node) => {
    if (node.type === 'text') return mayContainMarks(node.text)
    const isMark = node.type === 'underline' || node.type === 'highlight'
    return isMark && holdsRunsAtThisLevel(node.children)
  })
}

/** Splits the nodes into the pieces that the parser will see. */
function splitIntoPieces(
  nodes: readonly Inline[],
  level: Level,
  add: (piece: MarkPiece, origin: Origin) => void,
): void {
  const addMarkers = (text: string) => add({ kind: 'text', text }, null)
  nodes.forEach((node, index) => {
    if (node.type === 'text') {
      for (const { piece, offset } of piecesOfText(node.text, !level.inLink)) {
        add(piece, { node, offset })
      }
    } else if (node.type === 'underline') {
      addMarkers('++')
      splitIntoPieces(node.children, level, add)
      addMarkers('++')
    } else if (node.type === 'highlight') {
      const followsHighlight = nodes[index - 1]?.type === 'highlight'
      const isFollowed = nodes[index + 1]?.type === 'highlight'
      // The markers between two highlights form a single run, and therefore one piece.
      const opener = openerAfter(nodes[index - 1], node.color)
      addMarkers(followsHighlight ? `==${opener}` : opener)
      splitIntoPieces(node.children, level, add)
      if (!isFollowed) addMarkers('==')
    } else {
      const isPlainLink = node.type === 'link' && level.plainLinks
      add({ kind: 'other', ...(isPlainLink ? BRACKETED_LINK : edgesOf(node)) }, null)
    }
  })
}

/** Splits a text at its addresses, because "++" inside an address isn't a marker. */
export function piecesOfText(
  text: string,
  containsAddresses: boolean,
): { piece: MarkPiece; text: string; offset: number }[] {
  const pieces: { piece: MarkPiece; text: string; offset: number }[] = []
  const addWords = (from: number, to?: number) => {
    const words = text.slice(from, to)
    pieces.push({ piece: { kind: 'text', text: words }, text: words, offset: from })
  }
  let position = 0
  for (const { start, end } of containsAddresses ? addressSpans(text) : []) {
    addWords(position, start)
    const address = text.slice(start, end)
    pieces.push({ piece: { kind: 'other', ...textEdges(address) }, text: address, offset: start })
    position = end
  }
  if (position < text.length || position === 0) addWords(position)
  return pieces
}

/** The number of the run at each offset where a marker can begin. */
function numberedRuns(text: string): Map<number, number> {
  const numbers = new Map<number, number>()
  let number = 0
  for (const { index } of text.matchAll(MARK_RUN)) {
    numbers.set(index, number)
    // A run of four can close one highlight and open the next.
    numbers.set(index + 2, number)
    number++
  }
  return numbers
}
