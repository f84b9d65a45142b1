import * as Y from 'yjs'
import { ITEM_MARKER, isTick } from './deleteLooseMarkers'
import type { KindOf } from './repairFormatting'
import { isLinesClientId } from './writerIds'

/** A part of a line. A line begins with the line break before it. */
export type Piece = {
  /**
   * What the writer of the update did with this part: deleted it, saw it and kept it, or wrote it ("new").
   * "unseen" is text that others wrote in the meantime. "mark" is their tick in a checkbox that was deleted, or their marker
   * for an item that isn't in the list any more.
   */
  kind: 'deleted' | 'kept' | 'new' | 'unseen' | 'mark'
  /** The Yjs client id. */
  writer: number
  text: string
  /** The offset in the text. For a deleted part, where it was. */
  at: number
}

export type PiecedLine = readonly Piece[]

/** Skips older lines that are entirely within one Yjs item, because nobody has changed them. */
export function linesOf(body: Y.Text, kindOf: KindOf): PiecedLine[] {
  const lines: Piece[][] = [[]]
  let at = 0
  for (let item = body._start; item; item = item.right) {
    const kind = kindOf(item)
    if (kind === null || kind === 'gone') continue
    const isBehindBox = lines.at(-1)?.at(-1)?.text.endsWith('[')
    // The tick of a line that was moved or deleted earlier isn't part of the line above. The device that made the tick
    // will move or delete it.
    if (kind === 'unseen' && !isBehindBox && isTick(body, item)) {
      at += item.length
      continue
    }
    const writer = item.id.client
    const parts = item.content instanceof Y.ContentString ? item.content.str.split(/(?=\n)/) : []
    for (const [index, text] of parts.entries()) {
      if (text.startsWith('\n')) lines.push([])
      const isWhole = 0 < index && index < parts.length - 1
      if (kind === 'new' || !isWhole) lines.at(-1)?.push({ kind, writer, text, at })
      if (kind !== 'deleted') at += text.length
    }
  }
  return joinSplitLines(lines.filter((line) => line.length > 0)).map((line) => line.map(withMark))
}

/** Joins deleted lines that others have split, because the writer of the update knew them as one line. */
function joinSplitLines(lines: readonly Piece[][]): Piece[][] {
  const isDeleted = (line: PiecedLine) =>
    line.some(({ kind }) => kind === 'deleted') &&
    line.every(({ kind }) => kind === 'deleted' || kind === 'unseen')
  const joined: Piece[][] = []
  for (const line of lines) {
    const above = joined.at(-1)
    const isSplit = line[0]?.kind === 'unseen' && isDeleted(line)
    if (isSplit && above && isDeleted(above)) above.push(...line)
    else joined.push(line)
  }
  return joined
}

function withMark(piece: Piece, index: number, line: PiecedLine): Piece {
  const { kind, writer, text } = piece
  // The first line has no line break.
  const before = line[index - 1] ?? { kind: 'deleted', text: '\n' }
  if (kind !== 'unseen' || before.kind !== 'deleted') return piece
  const isTick = /^[xX ]$/.test(text) && before.text.endsWith('[')
  // A number that somebody has typed can have a meaning, such as a day.
  const isByApp = isLinesClientId(writer) || !/^\d/.test(text)
  const isMarker = isByApp && ITEM_MARKER.test(text) && /^\n[ \t>]*$/.test(before.text)
  return isTick || isMarker ? { ...piece, kind: 'mark' } : piece
}
