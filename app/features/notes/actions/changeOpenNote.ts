import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { setNotePinned } from '@fendles/client/writes/notes/setNotePinned'
import { setNotesArchived } from '@fendles/client/writes/notes/setNotesStatus'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'

export function pinNote(client: LibraryClient, noteId: NoteId, isPinned: boolean) {
  return changeWithMessage({
    change: () => client.write(setNotePinned, { noteId, isPinned }),
    did: isPinned ? 'Pinned to Fendles' : 'Unpinned',
    failed: failure({ verb: 'change', object: 'the pin' }),
  })
}

export function unarchiveNote(client: LibraryClient, noteId: NoteId) {
  return changeWithMessage({
    change: () => client.write(setNotesArchived, [noteId], false),
    did: 'Unarchived',
    failed: failure({ verb: 'unarchive', object: 'that note' }),
  })
}
