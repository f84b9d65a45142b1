import type { NoteId } from '@fendles/core/ids/recordId'
import { checklistBoxesByCharOf } from '@fendles/core/tasks/checklists/checklistBoxes'
import type { ChecklistBoxes } from '@fendles/core/tasks/checklists/tickChecklistLines'
import type { LibraryReader } from '../../database/port'
import { currentDocument, readStoredDocument } from '../note-document/storedDocument'

/**
 * Finds the offset of each checkbox in a note's text. The keys are the permanent ids of the
 * checkboxes' first characters (`lineChar`). Null if the text doesn't match the note's stored document.
 */
export async function readBoxesByChar(
  tx: LibraryReader,
  noteId: NoteId,
  text: string,
): Promise<ChecklistBoxes | null> {
  const stored = await readStoredDocument(tx, noteId)
  if (stored.confirmed.length === 0) return null
  try {
    const document = currentDocument(stored)
    try {
      return checklistBoxesByCharOf(text, document.getText('body'))
    } finally {
      document.destroy()
    }
  } catch {
    // The document can't be read. `taskLineBox` then finds checkboxes by the words next to them.
    return null
  }
}
