import type { NoteId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Opens the progress of reading a note's recipes, and any decisions about them. */
export function openRecipeReadings(noteId: NoteId): void {
  openPage({ pathname: '/note/[id]/recipes', params: { id: noteId } })
}
