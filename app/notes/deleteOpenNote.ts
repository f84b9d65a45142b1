import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { deleteNotesWithUndo } from './deleteNotesWithUndo'

const QUESTION = {
  title: 'Delete this note?',
  options: ['Delete', 'Cancel'],
  destructiveButtonIndex: 0,
  cancelButtonIndex: 1,
}

/** Asks first. `leave` takes the person off the note's page before the note goes. */
export function confirmDeleteNote(client: LibraryClient, noteId: string, leave: () => void): void {
  showChoiceMenu(QUESTION, (answer) => {
    if (answer !== 0) return
    leave()
    void deleteNotesWithUndo(client, [noteId])
  })
}
