import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { withdrawUndoOnceRestored } from '../../base/library/withdrawUndoOnceRestored'
import { usageEvents } from '../../base/reports/usageEvents'
import { andSubNotes } from '../lists/deleteConsequence'

export async function deleteNotesWithUndo(
  client: LibraryClient,
  noteIds: readonly NoteId[],
): Promise<void> {
  const what = noteIds.length === 1 ? 'the note' : count(noteIds.length, 'note')
  const deleted = await changeWithMessage({
    change: () => client.write(deleteNotes, noteIds),
    undo: () => client.write(restoreNotes, noteIds),
    did: (notes) => `Deleted ${what}${andSubNotes(notes)}`,
    failed: failure({ verb: 'delete', object: 'that', detail: 'still in your library' }),
    undone: receipt({ did: `Restored ${what}` }),
  })
  if (deleted === null) return
  usageEvents.track('note_deleted', {})
  withdrawUndoOnceRestored(client, notes, noteIds)
}
