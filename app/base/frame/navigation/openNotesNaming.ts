import type { ThingId } from '@fendles/core/ids/recordId'
import { router } from 'expo-router'

/** Goes to the notes that a thing is on. */
export function openNotesNaming(thingId: ThingId): void {
  router.push(`/named/${thingId}`)
}
