import { readDeleteConsequence } from '@fendles/app/parts/lists/deleteConsequence'
import { deleteNotesWithUndo } from '@fendles/app/parts/notes/deleteNotesWithUndo'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { dismissKeyboardThen } from '@fendles/design/keyboard/dismissKeyboardThen'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

const QUESTION = {
  title: 'Delete this note?',
  options: ['Delete', 'Cancel'],
  destructiveButtonIndex: 0,
  cancelButtonIndex: 1,
}

export async function confirmDeleteNote(
  client: LibraryClient,
  noteId: NoteId,
  leave: () => void,
): Promise<void> {
  const message = await readDeleteConsequence(client, [noteId])
  const ask = () =>
    showChoiceMenu({ ...QUESTION, message }, (answer) => {
      if (answer !== 0) return
      leave()
      void deleteNotesWithUndo(client, [noteId])
    })
  dismissKeyboardThen(ask)
}
