import { askDecision } from '@fendles/app/base/frame/askDecision'
import { changeWithUndo } from '@fendles/app/base/frame/changeWithUndo'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { deleteNotesWithUndo } from '@fendles/app/parts/notes/deleteNotesWithUndo'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { isInNote, noteFilesRead } from '@fendles/client/reads/noteFiles'
import { noteTextRead } from '@fendles/client/reads/notePage'
import { noteRecordingsRead } from '@fendles/client/reads/noteRecordings'
import {
  deleteRecordings,
  restoreRecordings,
} from '@fendles/client/writes/recordings/deleteRecordings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { deletionQuestion } from './deletionQuestion'

/** Also deletes the note if it would be empty without the recordings. */
export async function confirmDeleteRecordings(
  client: LibraryClient,
  noteId: NoteId,
  ids: readonly string[],
): Promise<void> {
  const [[note], files, recordings] = await Promise.all([
    readOnce(client.db, noteTextRead(noteId)),
    readOnce(client.db, noteFilesRead(noteId)),
    readOnce(client.db, noteRecordingsRead(noteId)),
  ])
  if (!note) return
  const counts = { fileCount: files.filter(isInNote).length, recordingCount: recordings.length }
  const { question, deletesNote } = deletionQuestion({ ...note, ...counts }, ids.length)
  askDecision(question, () => {
    if (deletesNote) {
      leaveScreen('/')
      void deleteNotesWithUndo(client, [noteId])
      return
    }
    void changeWithUndo({
      change: () => client.write(deleteRecordings, ids),
      undo: (deleted) => client.write(restoreRecordings, deleted),
      ...(ids.length > 1 ? MANY : ONE),
    })
  })
}

const wording = (what: string, object: string) => ({
  did: `${what} deleted`,
  failed: failure({ verb: 'delete', object }),
  undone: receipt({ did: `${what} restored` }),
})
const ONE = wording('Recording', 'that recording')
const MANY = wording('Recordings', 'those recordings')
