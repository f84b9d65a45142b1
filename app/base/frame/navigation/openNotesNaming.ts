import { router } from 'expo-router'

/** Places and people have no page of their own yet. */
export function openNotesNaming(thingId: string): void {
  router.push(`/named/${thingId}`)
}
