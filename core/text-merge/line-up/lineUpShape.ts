import type { TextEdit } from '../textEdits'

/** Which end of a differing stretch an offset inside it is moved to. */
export type Side = 'start' | 'end'

export type TextRange = { from: number; to: number }

/** Maps offsets and edits between a note's stored text and its canonical text, as the Markdown writer produces it. */
export interface LineUp {
  readonly identical: boolean
  readonly stored: string
  readonly canonical: string
  /** Maps a canonical offset to the stored text. */
  toStored(offset: number, side?: Side): number
  toCanonical(offset: number, side?: Side): number
  /** Maps an edit exactly, or returns null if one of its ends has no exact place. */
  mapFine(edit: TextEdit): TextEdit | null
  /** Extends an edit over the differing text around its ends, so that it still has the same effect. */
  widen(edit: TextEdit): TextEdit
  mapEdit(edit: TextEdit): TextEdit
  /** Extends a canonical range by whole blocks. */
  growBlocks(from: number, to: number, times: number): TextRange
  /** Converts the line ends of canonical text to those of the stored text. */
  finishInsert(text: string): string
}
