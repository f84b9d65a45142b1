import type { ThingId } from '@fendles/core/ids/recordId'
import { router } from 'expo-router'

/** Places and people have no page of their own yet. */
export function openNotesNaming(thingId: ThingId): void {
  router.push(`/named/${thingId}`)
}
