import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { type RefObject, useRef, useState } from 'react'
import type { NoteEditorHandle, SelectedText } from '../editor/NoteOnPage'
import { type AiTarget, captureAiTarget, NOTE_TARGET } from './aiTarget'

export type NoteAiSheetState = ReturnType<typeof useNoteAiSheet>

/** The AI sheet for the selected text of a note, or for the whole note. */
export function useNoteAiSheet(editor: RefObject<NoteEditorHandle | null>) {
  const [isOpen, setOpen] = useState(false)
  const [target, setTarget] = useState<AiTarget>(NOTE_TARGET)
  const selected = useRef<SelectedText>(null)
  const writingAt = useRef<CharRange | null>(null)
  return {
    isOpen,
    target,
    /** `isWriting`: whether to restore the cursor when the person closes the sheet. */
    open({ isWriting }: { isWriting: boolean }) {
      const selection = editor.current?.selection()
      writingAt.current = isWriting ? (selection ?? null) : null
      editor.current?.blur()
      selected.current = selection ?? null
      setTarget(selection ? captureAiTarget(selection) : NOTE_TARGET)
      setOpen(true)
    },
    close: () => setOpen(false),
    /** Closes the sheet after an action, without restoring the cursor. */
    finish() {
      writingAt.current = null
      setOpen(false)
    },
    onDismissed() {
      if (writingAt.current) editor.current?.select(writingAt.current)
      writingAt.current = null
    },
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
