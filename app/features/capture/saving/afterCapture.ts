import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { recordActivity } from '@fendles/client/reads/activityLog'
import type { NoteWords } from '@fendles/client/writes/note-document/storedDocument'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { crashReports } from '../../../base/reports/crashReports'
import { usageEvents } from '../../../base/reports/usageEvents'
import { publishSaveReceipt } from '../../../parts/notes/receipt/saveReceiptStore'
import { timeCapture } from './captureTiming'

type SavedCapture = {
  kind: 'note' | 'task'
  noteId: string
  startedAt: number
  words: NoteWords
}

/** Tells everyone who wants to know of a new note. It is saved, so nothing here may fail. */
export async function afterCapture(
  client: LibraryClient,
  { kind, noteId, startedAt, words }: SavedCapture,
): Promise<void> {
  void timeCapture(client, { noteId, startedAt })
  const duration_ms = Date.now() - startedAt
  usageEvents.track('note_saved', { kind, source: 'app', duration_ms })
  const label = displayTitleOf({ title: words.title, content: words.body })
  try {
    await publishSaveReceipt(client, [noteId])
    await recordActivity(client.db, { kind: 'captured', noteId, label })
  } catch (error) {
    crashReports.capture(error, { place: 'after a capture' })
  }
}
