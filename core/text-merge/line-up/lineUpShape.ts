import type { TextEdit } from '../textEdits'

/** Where stored and canonical text differ, offsets are mapped to this end of the differing part. */
export type Side = 'start' | 'end'

export type TextRange = { from: number; to: number }

/**
 * Maps offsets and edits between a note's stored text and its canonical text. The canonical text is the same note,
 * written by our Markdown writer. Edits and ranges passed to these methods refer to the canonical text.
 */
export interface LineUp {
  readonly identical: boolean
  readonly stored: string
  readonly canonical: string
  toStored(offset: number, side?: Side): number
  toCanonical(offset: number, side?: Side): number
  /** Maps an edit to the stored text exactly. Returns null if its start or end has no exact counterpart there. */
  mapFine(edit: TextEdit): TextEdit | null
  /** Extends an edit to include whole differing parts. The resulting text stays the same. */
  widen(edit: TextEdit): TextEdit
  /** Widens an edit and maps it to the stored text. */
  mapEdit(edit: TextEdit): TextEdit
  /** Extends a range at both ends to the next block boundary, as many times as given. */
  growBlocks(from: number, to: number, times: number): TextRange
  /** Uses CR LF in new text if the stored text mostly does. `mapFine` doesn't do this, but `mapEdit` does. */
  finishInsert(text: string): string
}
