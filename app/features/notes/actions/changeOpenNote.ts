import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { setNotePinned } from '@fendles/client/writes/notes/noteChanges'
import { setNotesArchived } from '@fendles/client/writes/notes/setNotesStatus'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage } from '../../../base/frame/appMessage'

export function pinNote(client: LibraryClient, noteId: NoteId, isPinned: boolean): Promise<void> {
  return saying(client.write(setNotePinned, { noteId, isPinned }), {
    done: receipt({ did: isPinned ? 'Pinned to Fendles' : 'Unpinned' }),
    failed: failure({ verb: 'change', object: 'the pin' }),
  })
}

export function unarchiveNote(client: LibraryClient, noteId: NoteId): Promise<void> {
  return saying(client.write(setNotesArchived, [noteId], false), {
    done: receipt({ did: 'Unarchived' }),
    failed: failure({ verb: 'unarchive', object: 'that note' }),
  })
}

async function saying(
  change: Promise<unknown>,
  wording: { done: string; failed: string },
): Promise<void> {
  try {
    await change
    showMessage({ kind: 'receipt', text: wording.done })
  } catch {
    showMessage({ kind: 'failure', text: wording.failed })
  }
}
