import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import { useClient } from '../../base/library/useClient'
import {
  addNoteFiles,
  addPastedFiles,
  expectFilesOfNote,
  storeFilesOfNote,
} from '../../parts/files/addNoteFiles'
import type { NoteFrameState } from './useNoteFrame'
import { useNoteMarks } from './useNoteMarks'

/** Handles the editor's messages that only the person's own notes have: about files, highlighted words and dates. */
export function useNoteEditor(
  { noteId, editor, isWriting, textHeight }: NoteFrameState,
  { onTyping }: { onTyping(): void },
) {
  const client = useClient()
  const highlights = useNoteMarks(noteId, { isWriting, isShown: textHeight !== null })

  function handleMessage(message: PageMessage): void {
    highlights.handleMessage(message)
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
  return { handleMessage, marks: highlights.marks, addFiles }
}
