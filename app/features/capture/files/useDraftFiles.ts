import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import { useSyncExternalStore } from 'react'

export function useDraftFiles(draft: NoteDraft | null): NoteFile[] {
  const files = useSyncExternalStore(draft?.subscribe ?? neverChanges, draft?.getFiles ?? nothing)
  if (!draft) return []
  const { noteId } = draft
  return files.map((file) => ({ ...file, ...ONLY_HERE, noteId, inline: file.inline ? 1 : 0 }))
}

/** Files of a draft aren't uploaded until the note is saved. */
const ONLY_HERE = { isInText: 0, upload: null, problem: null, isTheirs: 0 }

const neverChanges = () => () => {}
const NO_FILES: readonly DraftFile[] = []
const nothing = () => NO_FILES
