import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { RefObject } from 'react'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import { useAddFiles } from './useAddFiles'
import { useNoteMarks } from './useNoteMarks'
import { type TextMessagesOptions, useTextMessages } from './useTextMessages'

type Options = TextMessagesOptions & { onTyping(): void }

/** Handles the editor's messages for one of the person's own notes. */
export function useNoteEditor(
  noteId: NoteId,
  editor: RefObject<NoteEditorHandle | null>,
  { onTyping, ...options }: Options,
) {
  const textState = useTextMessages(noteId, editor, options)
  const { isWriting, textHeight } = textState
  const highlights = useNoteMarks(noteId, { isWriting, isShown: textHeight !== null })
  const { addFiles, addPasted } = useAddFiles(noteId, editor)

  function hear(message: PageMessage): void {
    textState.hear(message)
    highlights.hear(message)
    if (message.type === 'update') onTyping()
    else if (message.type === 'paste') addPasted(message)
  }
  return { ...textState, hear, marks: highlights.marks, addFiles }
}
