import type { NoteId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Shows how the readings of a note's recipes stand, and what they left to decide. */
export function openRecipeReadings(noteId: NoteId): void {
  openPage({ pathname: '/note/[id]/recipes', params: { id: noteId } })
}
