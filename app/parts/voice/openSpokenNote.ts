import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { saveRecording } from '@fendles/client/writes/recordings/saveRecording'
import type { NoteId } from '@fendles/core/ids/recordId'
import { showMessage } from '../../base/frame/appMessage'
import type { SpokenNote } from './createNoteRecorder'

export function openSpokenNote(client: LibraryClient, noteId: NoteId): SpokenNote | null {
  const text = client.openNoteText(noteId)
  const { doc } = text
  if (!doc) {
    text.close()
    showMessage({ kind: 'failure', text: 'Wait for this note to open before recording' })
    return null
  }
  return {
    noteId,
    doc,
    keep: (take) => client.write(saveRecording, { ...take, noteId }),
    close: text.close,
  }
}
