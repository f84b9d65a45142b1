import type { NoteText } from '@fendles/app/parts/editor/link/noteText'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import type { RefObject } from 'react'

/** For `EarlyLetters`, which collects what people type in a browser before the editor has loaded. */
export type EarlyLettersProps = {
  /** Null until the draft has been opened. */
  text: NoteText | null
  editor: RefObject<NoteEditorHandle | null>
}
