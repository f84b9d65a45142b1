import { crashReports } from '@fendles/app/base/reports/crashReports'
import { usageEvents } from '@fendles/app/base/reports/usageEvents'
import { publishSaveReceipt } from '@fendles/app/parts/notes/receipt/saveReceiptStore'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { recordActivity } from '@fendles/client/reads/activityLog'
import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { timeCapture } from './captureTiming'

type SavedCapture = {
  kind: 'note' | 'task'
  noteId: NoteId
  startedAt: number
  texts: NoteTexts
}

/**
 * Shows on the home screen that the note was saved, and records this in the activity log and the usage statistics. The
 * note is already saved, so errors here must not reach the caller.
 */
export async function afterCapture(
  client: LibraryClient,
  { kind, noteId, startedAt, texts }: SavedCapture,
): Promise<void> {
  void timeCapture(client, { noteId, startedAt })
  const duration_ms = Date.now() - startedAt
  usageEvents.track('note_saved', { kind, source: 'app', duration_ms })
  const label = displayTitleOf({
    title: texts.title,
    content: texts.body,
    // The note's links haven't been processed yet.
    sourceUrl: null,
    enrichment: null,
    recordedMs: null,
  })
  try {
    await publishSaveReceipt(client, [noteId])
    await recordActivity(client.db, { kind: 'captured', noteId, label })
  } catch (error) {
    crashReports.capture(error, { place: 'after a capture' })
  }
}
