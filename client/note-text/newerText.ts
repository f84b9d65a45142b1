import { differsOnlyInTicks } from '@fendles/core/tasks/checklists/checklistBoxes'
import type * as Y from 'yjs'
import { containsQueuedText, type NoteSyncState } from '../writes/note-document/noteSyncState'
import { textsOf } from '../writes/note-document/storedDocument'

/**
 * The note's text with the changes that are being sent as operations, or null if the document already contains them.
 */
export function queuedText(document: Y.Doc, syncState: NoteSyncState): string | null {
  if (containsQueuedText(document, syncState)) return null
  return syncState.queuedTexts?.body ?? textsOf(document).body
}

/**
 * Whether the document lacks newer text that the note's row has. If the person continued without it, they might
 * type it again.
 */
export function lacksNewerText(document: Y.Doc, laterText: string | null): boolean {
  return laterText !== null && !differsOnlyInTicks(textsOf(document).body, laterText)
}
