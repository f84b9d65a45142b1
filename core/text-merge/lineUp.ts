import { analysisOf, parseMarkdown } from '../note-text/reader'
import { serializeBlocksDetailed } from '../note-text/writer'
import { CrLineUp } from './line-up/crLineUp'
import { type BlockLines, buildLineUp } from './line-up/pieceLineUp'
import type { TextEdit } from './textEdits'

/** Which side of a stretch that differs an offset inside it goes to. */
export type Side = 'start' | 'end'

export type TextRange = { from: number; to: number }

/** Relates a note's stored text to its canonical text, which the writer gives for it. */
export interface LineUp {
  readonly identical: boolean
  readonly stored: string
  readonly canonical: string
  /** Where a canonical offset stands in the stored text. */
  toStored(offset: number, side?: Side): number
  toCanonical(offset: number, side?: Side): number
  /** Carries an edit exactly; nothing when one of its ends has no exact place. */
  mapFine(edit: TextEdit): TextEdit | null
  /** Grows an edit over the differing text around its ends, so that it still means the same. */
  widen(edit: TextEdit): TextEdit
  mapEdit(edit: TextEdit): TextEdit
  /** Grows a canonical range by whole blocks. */
  growBlocks(from: number, to: number, times: number): TextRange
  /** Gives canonical text the line ends of the stored text. */
  finishInsert(text: string): string
}

export function lineUp(stored: string): LineUp {
  const { lines, ranges } = analysisOf(stored).serialized
  return lineUpWith(stored, lines.join('\n'), ranges)
}

/** Lines up with a canonical text that the caller holds already. */
export function lineUpTexts(stored: string, canonical: string): LineUp {
  const { lines, ranges } = serializeBlocksDetailed(parseMarkdown(canonical).blocks)
  return lineUpWith(stored, canonical, lines.join('\n') === canonical ? ranges : [])
}

function lineUpWith(stored: string, canonical: string, blocks: readonly BlockLines[]): LineUp {
  if (stored === canonical) return new IdentityLineUp(stored)
  if (!stored.includes('\r')) return buildLineUp(stored, canonical, blocks)
  const normalised = stored.replace(/\r\n?/g, '\n')
  const inner =
    normalised === canonical
      ? new IdentityLineUp(canonical)
      : buildLineUp(normalised, canonical, blocks)
  return new CrLineUp(stored, inner)
}

class IdentityLineUp implements LineUp {
  readonly identical = true

  constructor(readonly stored: string) {}

  get canonical(): string {
    return this.stored
  }

  toStored(offset: number): number {
    return offset
  }

  toCanonical(offset: number): number {
    return offset
  }

  mapFine(edit: TextEdit): TextEdit {
    return edit
  }

  widen(edit: TextEdit): TextEdit {
    return edit
  }

  mapEdit(edit: TextEdit): TextEdit {
    return edit
  }

  growBlocks(from: number, to: number): TextRange {
    return { from, to }
  }

  finishInsert(text: string): string {
    return text
  }
}
