import type { NoteText } from '@fendles/app/parts/editor/link/noteText'

export type EarlyLettersProps = {
  /** Null until the phone has opened the draft. */
  text: NoteText | null
  /** The focus has gone on to the editor, whose caret may stand before the last letters. */
  onHandOver(): void
}
