import { router } from 'expo-router'

/** Goes to the page of a note. */
export function openNote(id: string): void {
  router.push(`/note/${id}`)
}
