import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { UnreadableDraftError } from '@fendles/client/writes/notes/unfinishedNote'
import { type CaptureDraft, openCaptureDraft } from './captureDraft'

/** Opens the draft. If its text can't be read, it is set aside, so that the person can write a new note. */
export async function openReadableDraft(client: LibraryClient): Promise<CaptureDraft> {
  try {
    return await openCaptureDraft(client)
  } catch (error) {
    if (!(error instanceof UnreadableDraftError)) throw error
    showMessage({ kind: 'failure', text: error.message })
    return openCaptureDraft(client)
  }
}
