import { askDecision } from '@fendles/app/base/frame/askDecision'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { readLostAccess } from '@fendles/app/parts/lists/deleteConsequence'
import { deleteNotesWithUndo } from '@fendles/app/parts/notes/deleteNotesWithUndo'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteBelongingsRead } from '@fendles/client/reads/notes/noteDeletion'
import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import {
  deleteRecordings,
  restoreRecordings,
} from '@fendles/client/writes/recordings/deleteRecordings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { deletionQuestion, isEmptyWithout, type NoteContent } from './deletionQuestion'

/** Also deletes the note if it would be empty without the recordings. */
export async function confirmDeleteRecordings(
  client: LibraryClient,
  noteId: NoteId,
  ids: readonly string[],
): Promise<void> {
  const before = await readContent(client, noteId)
  if (!before) return
  const deletesNote = isEmptyWithout(ids.length, before)
  const lostAccess = deletesNote ? await readLostAccess(client, [noteId]) : null
  askDecision(deletionQuestion(ids.length, before, lostAccess), async () => {
    // A transcript or another person's text may have arrived while the question was open.
    const now = await readContent(client, noteId)
    if (deletesNote && now && isEmptyWithout(ids.length, now)) {
      leaveScreen('/')
      void deleteNotesWithUndo(client, [noteId])
      return
    }
    void changeWithMessage({
      change: () => client.write(deleteRecordings, ids),
      undo: (deleted) => client.write(restoreRecordings, deleted),
      ...(ids.length > 1 ? MANY : ONE),
    })
  })
}

async function readContent({ db }: LibraryClient, noteId: NoteId): Promise<NoteContent | null> {
  const [[text], [belongings]] = await Promise.all([
    readOnce(db, noteTextRead(noteId)),
    readOnce(db, noteBelongingsRead([noteId])),
  ])
  if (!text || !belongings) return null
  const { filenames, taskCount, subNoteIds, recordingCount } = belongings
  const others: unknown[] = [...JSON.parse(filenames), ...JSON.parse(subNoteIds)]
  return { ...text, recordingCount, otherCount: others.length + taskCount }
}

const wording = (what: string, object: string) => ({
  did: `${what} deleted`,
  failed: failure({ verb: 'delete', object }),
  undone: receipt({ did: `${what} restored` }),
})
const ONE = wording('Recording', 'that recording')
const MANY = wording('Recordings', 'those recordings')
