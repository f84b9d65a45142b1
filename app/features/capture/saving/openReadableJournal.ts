import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { UnreadableDraftError } from '@fendles/client/writes/notes/unfinishedNote'
import { type CaptureDraftJournal, openCaptureJournal } from './captureDraftJournal'

/** Words that can't be read are set aside, so that the person can write all the same. */
export async function openReadableJournal(client: LibraryClient): Promise<CaptureDraftJournal> {
  try {
    return await openCaptureJournal(client)
  } catch (error) {
    if (!(error instanceof UnreadableDraftError)) throw error
    showMessage({ kind: 'failure', text: error.message })
    return openCaptureJournal(client)
  }
}
