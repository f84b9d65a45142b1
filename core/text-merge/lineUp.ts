import { analysisOf, parseMarkdown } from '../note-text/reader'
import { serializeBlocks } from '../note-text/writer'
import { CrLineUp } from './line-up/crLineUp'
import type { LineUp, TextRange } from './line-up/lineUpShape'
import { type BlockLines, buildLineUp } from './line-up/pieceLineUp'
import type { TextEdit } from './textEdits'

/**
 * Lines up a note's stored text with its canonical text, which is the same note parsed and written again. Offsets and
 * edits can then be mapped between both texts.
 */
export function lineUp(stored: string): LineUp {
  const { lines, ranges } = analysisOf(stored).serialized
  return lineUpWith(stored, lines.join('\n'), ranges)
}

/** Like `lineUp`, for a canonical text that is already known. Nothing uses this yet. */
export function lineUpTexts(stored: string, canonical: string): LineUp {
  const { lines, ranges } = serializeBlocks(parseMarkdown(canonical).blocks)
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
