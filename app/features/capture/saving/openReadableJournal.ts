import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { UnreadableDraftError } from '@fendles/client/writes/notes/unfinishedNote'
import { type CaptureDraftJournal, openCaptureJournal } from './captureDraftJournal'

/** Opens the draft. If its text can't be read, it is set aside, so that the person can write a new note. */
export async function openReadableJournal(client: LibraryClient): Promise<CaptureDraftJournal> {
  try {
    return await openCaptureJournal(client)
  } catch (error) {
    if (!(error instanceof UnreadableDraftError)) throw error
    showMessage({ kind: 'failure', text: error.message })
    return openCaptureJournal(client)
  }
}
