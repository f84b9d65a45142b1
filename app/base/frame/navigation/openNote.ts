import { router } from 'expo-router'

/** Goes to the page of a note, and there to what was looked for. */
export function openNote(id: string, { find }: { find?: string } = {}): void {
  router.push({ pathname: '/note/[id]', params: { id, ...(find && { find }) } })
}
