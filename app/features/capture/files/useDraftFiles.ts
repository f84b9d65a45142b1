import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import { useSyncExternalStore } from 'react'

export function useDraftFiles(draft: NoteDraft | null): NoteFile[] {
  const files = useSyncExternalStore(draft?.subscribe ?? neverChanges, draft?.getFiles ?? nothing)
  if (!draft) return []
  const { noteId } = draft
  return files.map((file) => ({
    ...file,
    ...DRAFT_FILE_STATE,
    noteId,
    inline: file.inline ? 1 : 0,
  }))
}

/** `upload` is null because files are only uploaded once the note is saved. */
const DRAFT_FILE_STATE = { isInText: 0, upload: null, problem: null, isTheirs: 0 }

const neverChanges = () => () => {}
const NO_FILES: readonly DraftFile[] = []
const nothing = () => NO_FILES
