import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { UnreadableDraftError } from '@fendles/client/writes/notes/unfinishedNote'
import { type CaptureDraft, openCaptureDraft } from './captureDraft'

/** Opens the draft, or a new one if the draft can't be read. */
export async function openReadableDraft(client: LibraryClient): Promise<CaptureDraft> {
  try {
    return await openCaptureDraft(client)
  } catch (error) {
    if (!(error instanceof UnreadableDraftError)) throw error
    showMessage({ kind: 'failure', text: error.message })
    // The first call has set the unreadable draft aside, so this one starts a new draft.
    return openCaptureDraft(client)
  }
}
