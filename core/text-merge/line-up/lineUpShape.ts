import type { TextEdit } from '../textEdits'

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
