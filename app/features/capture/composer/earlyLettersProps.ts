import type { NoteText } from '@fendles/app/parts/editor/link/noteText'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import type { RefObject } from 'react'

/** For `EarlyLetters`, which collects what people type in a browser before the editor has loaded. */
export type EarlyLettersProps = {
  /** Null while no draft is open. */
  text: NoteText | null
  editor: RefObject<NoteEditorHandle | null>
}
