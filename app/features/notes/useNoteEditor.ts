import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { RefObject } from 'react'
import { useClient } from '../../base/library/useClient'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import {
  addNoteFiles,
  addPastedFiles,
  expectFilesOfNote,
  storeFilesOfNote,
} from '../../parts/files/addNoteFiles'
import { useNoteMarks } from './useNoteMarks'
import { type TextMessagesOptions, useTextMessages } from './useTextMessages'

type Options = TextMessagesOptions & { onTyping(): void }

/** Handles the editor's messages for one of the person's own notes. */
export function useNoteEditor(
  noteId: NoteId,
  editor: RefObject<NoteEditorHandle | null>,
  { onTyping, ...options }: Options,
) {
  const client = useClient()
  const textState = useTextMessages(noteId, editor, options)
  const { isWriting, textHeight } = textState
  const highlights = useNoteMarks(noteId, { isWriting, isShown: textHeight !== null })

  function hear(message: PageMessage): void {
    textState.hear(message)
    highlights.hear(message)
    if (message.type === 'update') onTyping()
    else if (message.type === 'paste') {
      const target = editor.current?.captureFileTarget(message.place)
      if (target) void addPastedFiles(client, noteId, { ...message, target })
    } else if (message.type === 'expect-files') {
      void expectFilesOfNote(client, noteId, message.files)
    } else if (message.type === 'store-files') void storeFilesOfNote(client, noteId, message.files)
  }

  function addFiles(): void {
    const target = editor.current?.captureFileTarget()
    if (target) addNoteFiles(client, noteId, target)
  }
  return { ...textState, hear, marks: highlights.marks, addFiles }
}
