import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { SpokenNote } from './createNoteRecorder'

export function spokenDraft(draft: NoteDraft): SpokenNote {
  return {
    noteId: draft.noteId,
    doc: draft.doc,
    async keep(take) {
      draft.setRecordings([...draft.getRecordings(), take])
      await draft.flushLocal()
    },
  }
}
