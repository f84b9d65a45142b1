import { firstCodePoint, lastCodePoint } from './codePoints'
import type { HighlightColor, Inline } from './document'
import { findMarkSpans, type MarkPiece, type MarkSpan, mayHoldMarks } from './markSpans'

export type MarkBuilders<Item> = {
  text: (text: string) => Item
  /** The caller's own item for a piece in which no sign stands. */
  piece: (index: number) => Item
  mark: (span: MarkSpan, items: Item[]) => Item
}

type MarkEvent = { piece: number; at: number; length: number; opens?: MarkSpan }

/** Rebuilds a row of pieces as a tree with its marks; null when it holds none. */
export function pairMarks<Item>(
  pieces: readonly MarkPiece[],
  build: MarkBuilders<Item>,
  markBits = 0,
): Item[] | null {
  const spans = findMarkSpans(pieces, markBits)
  if (spans.length === 0) return null
  const events = eventsByPiece(spans)
  const result: Item[] = []
  const open: { span: MarkSpan; items: Item[] }[] = []
  const add = (item: Item) => (open.at(-1)?.items ?? result).push(item)

  pieces.forEach((piece, index) => {
    const signs = events.get(index)
    if (piece.kind !== 'text' || !signs) {
      add(build.piece(index))
      return
    }
    let position = 0
    for (const sign of signs) {
      if (sign.at > position) add(build.text(piece.text.slice(position, sign.at)))
      position = sign.at + sign.length
      if (sign.opens) {
        open.push({ span: sign.opens, items: [] })
      } else {
        const closed = open.pop()
        if (closed) add(build.mark(closed.span, closed.items))
      }
    }
    if (position < piece.text.length) add(build.text(piece.text.slice(position)))
  })
  return result
}

function eventsByPiece(spans: readonly MarkSpan[]): Map<number, MarkEvent[]> {
  const events: MarkEvent[] = spans.flatMap((span) => [{ ...span.open, opens: span }, span.close])
  events.sort((a, b) => a.piece - b.piece || a.at - b.at)
  const byPiece = new Map<number, MarkEvent[]>()
  for (const event of events) {
    const together = byPiece.get(event.piece)
    if (together) together.push(event)
    else byPiece.set(event.piece, [event])
  }
  return byPiece
}

export function highlightOpener(color: HighlightColor): string {
  return color === 'yellow' ? '==' : `=={${color}}`
}

/** A yellow highlight names its colour after another one, or the signs between them would not part. */
export function openerAfter(previous: Inline | undefined, color: HighlightColor): string {
  return previous?.type === 'highlight' ? `=={${color}}` : highlightOpener(color)
}

/** Writes every underline and highlight back as its signs around its words. */
export function demoteMarks(nodes: readonly Inline[]): Inline[] {
  return nodes.flatMap((node, index): Inline[] => {
    switch (node.type) {
      case 'underline':
        return [signs('++'), ...demoteMarks(node.children), signs('++')]
      case 'highlight':
        return [
          signs(openerAfter(nodes[index - 1], node.color)),
          ...demoteMarks(node.children),
          signs('=='),
        ]
      case 'strong':
      case 'em':
      case 'del':
      case 'link':
        return [{ ...node, children: demoteMarks(node.children) }]
      default:
        return [node]
    }
  })
}

function signs(text: string): Inline {
  return { type: 'text', text }
}

export type Stretch = { at: number; length: number }

/** Where the signs stand that pair in a text, plain or Markdown. */
export function markCharactersIn(text: string, separators = ''): Stretch[] {
  if (!mayHoldMarks(text)) return []
  const stretches: Stretch[] = []
  let lineStart = 0
  for (const line of text.split('\n')) {
    if (mayHoldMarks(line)) {
      const { pieces, starts } = roughPieces(line, separators)
      for (const { open, close } of findMarkSpans(pieces)) {
        for (const { piece, at, length } of [open, close]) {
          stretches.push({ at: lineStart + (starts[piece] ?? 0) + at, length })
        }
      }
    }
    lineStart += line.length + 1
  }
  return stretches.sort((a, b) => a.at - b.at)
}

export function withoutMarkCharacters(text: string, separators = ''): string {
  const stretches = markCharactersIn(text, separators)
  if (stretches.length === 0) return text
  let kept = ''
  let position = 0
  for (const { at, length } of stretches) {
    kept += text.slice(position, at)
    position = at + length
  }
  return kept + text.slice(position)
}

/** Escapes, code spans and web addresses, in which signs are plain characters. */
const OPAQUE = new RegExp(
  [
    /\\[!-/:-@[-`{-~]/,
    /(?<!`)(?<ticks>`+)(?!`)[^`]+\k<ticks>(?!`)/,
    /<(?:https?|mailto):[^\s<>]*>/,
    /(?:https?:\/\/|www\.)[^\s<]*[^\s<.,;:!?'")\]]/,
  ]
    .map((rule) => rule.source)
    .join('|'),
  'gi',
)

function roughPieces(line: string, separators: string): { pieces: MarkPiece[]; starts: number[] } {
  const pieces: MarkPiece[] = []
  const starts: number[] = []
  const add = (piece: MarkPiece, start: number) => {
    pieces.push(piece)
    starts.push(start)
  }
  const addText = (from: number, to: number) => {
    let start = from
    for (let at = from; separators !== '' && at < to; at++) {
      if (!separators.includes(line.charAt(at))) continue
      add({ kind: 'text', text: line.slice(start, at) }, start)
      add({ kind: 'other', first: '', last: '' }, at)
      start = at + 1
    }
    if (start < to) add({ kind: 'text', text: line.slice(start, to) }, start)
  }
  let position = 0
  for (const { 0: opaque, index } of line.matchAll(OPAQUE)) {
    addText(position, index)
    add({ kind: 'other', first: firstCodePoint(opaque), last: lastCodePoint(opaque) }, index)
    position = index + opaque.length
  }
  addText(position, line.length)
  return { pieces, starts }
}
