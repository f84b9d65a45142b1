import type { NoteId } from '@fendles/core/ids/recordId'
import { router } from 'expo-router'

/** Shows how the readings of a note's recipes stand, and what they left to decide. */
export function openRecipeReadings(noteId: NoteId): void {
  router.push({ pathname: '/note/[id]/recipes', params: { id: noteId } })
}
