import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { RefObject } from 'react'
import { useClient } from '../../base/library/useClient'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import { addNoteFiles, addPastedFiles } from '../../parts/files/addNoteFiles'

export function useAddFiles(noteId: NoteId, editor: RefObject<NoteEditorHandle | null>) {
  const client = useClient()
  return {
    addFiles(): void {
      const target = editor.current?.captureFileTarget()
      if (target) addNoteFiles(client, noteId, target)
    },
    addPasted(paste: Extract<PageMessage, { type: 'paste' }>): void {
      const target = editor.current?.captureFileTarget(paste.place)
      if (target) void addPastedFiles(client, noteId, { ...paste, target })
    },
  }
}
