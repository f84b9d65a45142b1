import { changeWithUndo } from '@fendles/app/base/frame/changeWithUndo'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { setNotePinned } from '@fendles/client/writes/notes/setNotePinned'
import { setNotesArchived } from '@fendles/client/writes/notes/setNotesStatus'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'

export function pinNote(client: LibraryClient, noteId: NoteId, isPinned: boolean) {
  return changeWithUndo({
    change: () => client.write(setNotePinned, { noteId, isPinned }),
    undo: null,
    did: isPinned ? 'Pinned to Fendles' : 'Unpinned',
    failed: failure({ verb: 'change', object: 'the pin' }),
  })
}

export function unarchiveNote(client: LibraryClient, noteId: NoteId) {
  return changeWithUndo({
    change: () => client.write(setNotesArchived, [noteId], false),
    undo: null,
    did: 'Unarchived',
    failed: failure({ verb: 'unarchive', object: 'that note' }),
  })
}
