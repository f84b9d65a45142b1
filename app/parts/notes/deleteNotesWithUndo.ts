import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import type { NoteId } from '@fendles/core/ids/recordId'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { changeWithUndo } from '../../base/frame/changeWithUndo'

/** Deletes them, says so, and brings them back if the person wants. */
export function deleteNotesWithUndo(
  client: LibraryClient,
  noteIds: readonly NoteId[],
): Promise<unknown> {
  const what = noteIds.length === 1 ? 'the note' : count(noteIds.length, 'note')
  return changeWithUndo({
    change: () => client.write(deleteNotes, noteIds),
    undo: () => client.write(restoreNotes, noteIds),
    did: `Deleted ${what}`,
    failed: failure({ verb: 'delete', object: 'that', still: 'still in your library' }),
    undone: receipt({ did: `Restored ${what}` }),
  })
}
