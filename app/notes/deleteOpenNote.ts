import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { deleteNote, restoreNote } from '@fendles/client/writes/notes/noteChanges'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { deleteWithUndo } from '../frame/deleteWithUndo'

const QUESTION = {
  title: 'Delete this note?',
  options: ['Delete', 'Cancel'],
  destructiveButtonIndex: 0,
  cancelButtonIndex: 1,
}

const WORDS = {
  removed: receipt({ did: 'Deleted 1' }),
  removeFailed: failure({ verb: 'delete', object: 'that', still: 'still in your library' }),
  undone: receipt({ did: 'Restored 1' }),
  undoFailed: failure({ verb: 'undo that' }),
}

/** Asks first. `leave` takes the person off the note's page before the note goes. */
export function confirmDeleteNote(client: LibraryClient, noteId: string, leave: () => void): void {
  showChoiceMenu(QUESTION, (answer) => {
    if (answer !== 0) return
    leave()
    void deleteWithUndo({
      remove: () => client.write(deleteNote, noteId),
      undo: () => client.write(restoreNote, noteId),
      words: WORDS,
    })
  })
}
