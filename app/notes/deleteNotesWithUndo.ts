import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { deleteWithUndo } from '../frame/deleteWithUndo'

/** Deletes them, says so, and brings them back if the person wants. */
export function deleteNotesWithUndo(
  client: LibraryClient,
  noteIds: readonly string[],
): Promise<'removed' | 'failed'> {
  return deleteWithUndo({
    remove: () => client.write(deleteNotes, noteIds),
    undo: () => client.write(restoreNotes, noteIds),
    words: {
      removed: receipt({ did: `Deleted ${noteIds.length}` }),
      removeFailed: failure({ verb: 'delete', object: 'that', still: 'still in your library' }),
      undone: receipt({ did: `Restored ${noteIds.length}` }),
      undoFailed: failure({ verb: 'undo that' }),
    },
  })
}
