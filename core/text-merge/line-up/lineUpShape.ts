import type { TextEdit } from '../textEdits'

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
  /** Where the two texts differ, maps an offset to the start or end of the differing part. */
  toStored(offset: number, side?: Side): number
  toCanonical(offset: number, side?: Side): number
  /** Maps an edit to the stored text exactly. Returns null if its start or end has no exact counterpart there. */
  mapFine(edit: TextEdit): TextEdit | null
  /**
   * If an edit starts or ends inside a differing part, extends it to the whole part. The resulting
   * text stays the same.
   */
  widen(edit: TextEdit): TextEdit
  /** Widens an edit and maps it to the stored text. */
  mapEdit(edit: TextEdit): TextEdit
  /** Extends a range at both ends to the next block boundary, as many times as given. */
  growBlocks(from: number, to: number, times: number): TextRange
  /** Uses CR LF in new text if the stored text mostly does. `mapFine` doesn't do this, but `mapEdit` does. */
  finishInsert(text: string): string
}
