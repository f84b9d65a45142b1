import { continueWriting } from '@fendles/design/sheets/continueWriting'
import { type RefObject, useRef, useState } from 'react'
import type { NoteEditorHandle, SelectedText } from '../editor/NoteOnPage'
import { type AiTarget, captureAiTarget, NOTE_TARGET } from './aiTarget'

export type NoteAiSheetState = ReturnType<typeof useNoteAiSheet>

/** The AI sheet for the selected text of a note, or for the whole note. */
export function useNoteAiSheet(editor: RefObject<NoteEditorHandle | null>) {
  const [isOpen, setOpen] = useState(false)
  const [target, setTarget] = useState<AiTarget>(NOTE_TARGET)
  const selected = useRef<SelectedText>(null)
  const wasWriting = useRef(false)
  return {
    isOpen,
    target,
    /** `isWriting`: whether to return to the text when the person closes the sheet. */
    open({ isWriting }: { isWriting: boolean }) {
      const selection = editor.current?.selection()
      wasWriting.current = isWriting
      editor.current?.blur()
      selected.current = selection ?? null
      setTarget(selection ? captureAiTarget(selection) : NOTE_TARGET)
      setOpen(true)
    },
    close() {
      setOpen(false)
      if (wasWriting.current) continueWriting(() => editor.current?.focus())
    },
    /** Closes the sheet after an action, without returning to the text. */
    finish: () => setOpen(false),
    /** The target at its current position, because others may have typed above it since. */
    targetNow(): AiTarget {
      if (!selected.current) return target
      const start = editor.current?.offsetOf(selected.current.spot)
      return captureAiTarget({ ...selected.current, ...(start !== undefined && { start }) })
    },
    async save() {
      if (!editor.current) throw new Error('The note is still opening.')
      await editor.current.finish()
    },
  }
}
