import { deleteNotesWithUndo } from '@fendles/app/parts/notes/deleteNotesWithUndo'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteBelongingsRead } from '@fendles/client/reads/noteDeletion'
import { peopleExcept, peopleOfNoteRead } from '@fendles/client/reads/sharing/people'
import type { NoteId } from '@fendles/core/ids/recordId'
import { dedupePeople } from '@fendles/core/sharing/people'
import { dismissKeyboardThen } from '@fendles/design/keyboard/dismissKeyboardThen'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { deleteNoteMessage } from './deleteConsequence'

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
  const [belongings] = await readOnce(client.db, noteBelongingsRead(noteId))
  const people = dedupePeople(await readOnce(client.db, peopleOfNoteRead(noteId)))
  const others = peopleExcept(client.userId, people).map(({ name }) => name)
  const message = belongings && deleteNoteMessage(belongings, others)
  const ask = () =>
    showChoiceMenu({ ...QUESTION, message }, (answer) => {
      if (answer !== 0) return
      leave()
      void deleteNotesWithUndo(client, [noteId])
    })
  dismissKeyboardThen(ask, 'leaving')
}
