import type { NoteId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Opens the page that shows how a note's recipes were read and what the person still has to decide. */
export function openRecipeReadings(noteId: NoteId): void {
  openPage({ pathname: '/note/[id]/recipes', params: { id: noteId } })
}
