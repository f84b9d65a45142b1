import { isUnstored } from '@fendles/app/parts/files/fileAddress'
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
    upload: uploadOf(file),
    noteId,
    inline: file.inline ? 1 : 0,
  }))
}

/** Nothing of a draft is saved yet, so `isInText` is 0 even for the files in its text. */
const DRAFT_FILE_STATE = { isInText: 0, problem: null, isTheirs: 0 }

/**
 * Files are only uploaded once the note is saved. Until then, this tells whether the files of pasted text have been
 * copied to the draft.
 */
function uploadOf(file: DraftFile): NoteFile['upload'] {
  if (file.isComing) return 'waiting'
  return isUnstored(file) ? 'failed' : null
}

const neverChanges = () => () => {}
const NO_FILES: readonly DraftFile[] = []
const nothing = () => NO_FILES
