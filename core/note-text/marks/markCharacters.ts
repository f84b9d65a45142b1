import { firstCodePoint, lastCodePoint } from '../codePoints'
import { findMarkSpans, type MarkPiece, mayHoldMarks } from './markSpans'

type Stretch = { at: number; length: number }

/** Where the signs stand that pair in a text, plain or Markdown. */
function markCharactersIn(text: string, separators = ''): Stretch[] {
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
