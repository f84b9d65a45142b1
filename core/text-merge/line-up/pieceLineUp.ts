import { intAt } from '../../values/at'
import { firstIndex } from '../../values/firstIndex'
import { diffLines, lineStarts, type Run, splitKeepingBreaks } from '../diff/runDiff'
import type { TextEdit } from '../textEdits'
import { type Anchor, anchorsIn, type Stretch, throughAnchors } from './anchors'
import type { LineUp, Side, TextRange } from './lineUpShape'

/** The line numbers of a Markdown block in the canonical text, excluding `to`. */
export type BlockLines = { from: number; to: number }

/** A part of the stored text and its counterpart in the canonical text, which our Markdown writer writes for the note. */
type Piece = Stretch & {
  same: boolean
  /** Equal stretches inside a differing piece, computed when first needed. */
  anchors?: Anchor[]
}

export function buildLineUp(
  stored: string,
  canonical: string,
  blockLines: readonly BlockLines[],
): PieceLineUp {
  const cLines = splitKeepingBreaks(canonical)
  const sLines = splitKeepingBreaks(stored)
  const cStarts = lineStarts(cLines, canonical.length)
  const sStarts = lineStarts(sLines, stored.length)
  const runs = coverWholeBlocks(diffLines(cLines, sLines), blockLines, cLines.length)

  const pieces: Piece[] = []
  let cLine = 0
  let sLine = 0
  const addPiece = (same: boolean, cEnd: number, sEnd: number) => {
    if (cLine < cEnd || sLine < sEnd) {
      pieces.push({
        same,
        cFrom: intAt(cStarts, cLine),
        cTo: intAt(cStarts, cEnd),
        sFrom: intAt(sStarts, sLine),
        sTo: intAt(sStarts, sEnd),
      })
    }
    cLine = cEnd
    sLine = sEnd
  }
  for (const { aFrom, aTo, bFrom, bTo } of runs) {
    addPiece(true, aFrom, bFrom)
    addPiece(false, aTo, bTo)
  }
  addPiece(true, cLines.length, sLines.length)

  const blocks = blockLines
    .map(({ from, to }) => ({
      from: intAt(cStarts, Math.min(from, cLines.length)),
      to: intAt(cStarts, Math.min(to, cLines.length)),
    }))
    .filter(({ from, to }) => from < to)
  return new PieceLineUp({ stored, canonical, pieces, blocks })
}

/** Widens the differences, so that none covers only a part of a Markdown block. */
function coverWholeBlocks(runs: Run[], blocks: readonly BlockLines[], lineCount: number): Run[] {
  if (runs.length === 0 || blocks.length === 0) return runs
  const blockAt: BlockLines[] = []
  for (const block of blocks) {
    for (let line = block.from; line < Math.min(block.to, lineCount); line++) blockAt[line] = block
  }
  const covered: Run[] = []
  for (const run of runs) {
    const wide = { ...run }
    const isStoredOnly = run.aFrom === run.aTo
    const first = blockAt[run.aFrom]
    if (first && first.from < run.aFrom) {
      wide.aFrom = first.from
      wide.bFrom -= run.aFrom - first.from
    }
    const last = isStoredOnly ? first : blockAt[run.aTo - 1]
    const end = Math.min(last?.to ?? 0, lineCount)
    const cutsBlock = isStoredOnly ? wide.aFrom < run.aFrom : true
    if (cutsBlock && end > run.aTo) {
      wide.aTo = end
      wide.bTo += end - run.aTo
    }
    const before = covered.at(-1)
    if (before && wide.aFrom < before.aTo) {
      before.aTo = wide.aTo
      before.bTo = wide.bTo
    } else {
      covered.push(wide)
    }
  }
  return covered
}

type LinedUp = {
  stored: string
  canonical: string
  pieces: readonly Piece[]
  /** Offsets in the canonical text. */
  blocks: readonly TextRange[]
}

class PieceLineUp implements LineUp {
  readonly identical = false
  readonly stored: string
  readonly canonical: string
  private readonly pieces: readonly Piece[]
  private readonly blocks: readonly TextRange[]

  constructor({ stored, canonical, pieces, blocks }: LinedUp) {
    this.stored = stored
    this.canonical = canonical
    this.pieces = pieces
    this.blocks = blocks
  }

  toStored(offset: number, side: Side = 'start'): number {
    if (offset <= 0) return 0
    if (offset >= this.canonical.length) return this.stored.length
    const piece = this.pieces[firstIndex(this.pieces, ({ cTo }) => cTo >= offset)]
    if (!piece) return this.stored.length
    const { same, cFrom, cTo, sFrom, sTo } = piece
    if (same) return sFrom + offset - cFrom
    return offset === cTo || (offset > cFrom && side === 'end') ? sTo : sFrom
  }

  toCanonical(offset: number, side: Side = 'start'): number {
    if (offset <= 0) return 0
    if (offset >= this.stored.length) return this.canonical.length
    const piece = this.pieces[firstIndex(this.pieces, ({ sTo }) => sTo >= offset)]
    if (!piece) return this.canonical.length
    const { same, cFrom, cTo, sFrom, sTo } = piece
    if (same) return cFrom + offset - sFrom
    return offset === sTo || (offset > sFrom && side === 'end') ? cTo : cFrom
  }

  mapFine({ from, to, insert }: TextEdit): TextEdit | null {
    const start = this.fineOffset(from, from < to ? 'right' : 'left')
    const end = this.fineOffset(to, 'left')
    return start === null || end === null || end < start ? null : { from: start, to: end, insert }
  }

  /**
   * Maps a canonical offset to the stored text exactly. Null if there is no exact counterpart. Where two pieces meet,
   * `side` says which of them to use.
   */
  private fineOffset(offset: number, side: 'left' | 'right'): number | null {
    if (offset <= 0) return 0
    if (offset >= this.canonical.length) return this.stored.length
    const piece =
      side === 'left'
        ? this.pieces[firstIndex(this.pieces, ({ cTo }) => cTo >= offset)]
        : this.pieces[firstIndex(this.pieces, ({ cFrom }) => cFrom > offset) - 1]
    if (!piece) return null
    if (offset <= piece.cFrom) return piece.sFrom
    if (offset >= piece.cTo) return piece.sTo
    if (piece.same) return piece.sFrom + offset - piece.cFrom
    piece.anchors ??= anchorsIn(this.canonical, this.stored, piece)
    return throughAnchors(piece.anchors, offset, side)
  }

  widen(edit: TextEdit): TextEdit {
    const from = Math.min(Math.max(edit.from, 0), this.canonical.length)
    const to = Math.min(Math.max(edit.to, from), this.canonical.length)
    const wide = this.snapOut(from, to)
    const before = this.canonical.slice(wide.from, from)
    return { ...wide, insert: before + edit.insert + this.canonical.slice(to, wide.to) }
  }

  mapEdit(edit: TextEdit): TextEdit {
    const { from, to, insert } = this.widen(edit)
    return { from: this.toStored(from, 'start'), to: this.toStored(to, 'end'), insert }
  }

  growBlocks(from: number, to: number, times: number): TextRange {
    let start = from
    let end = to
    for (let time = 0; time < times; time++) {
      start = this.blocks.findLast((block) => block.from < start)?.from ?? start
      end = this.blocks.find((block) => block.to > end)?.to ?? end
    }
    return this.snapOut(start, end)
  }

  private snapOut(from: number, to: number): TextRange {
    return {
      from: this.differingPieceAt(from)?.cFrom ?? from,
      to: this.differingPieceAt(to)?.cTo ?? to,
    }
  }

  private differingPieceAt(offset: number): Piece | undefined {
    const piece = this.pieces[firstIndex(this.pieces, ({ cTo }) => cTo > offset)]
    return piece && !piece.same && piece.cFrom < offset ? piece : undefined
  }

  finishInsert(text: string): string {
    return text
  }
}
