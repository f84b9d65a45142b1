import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { router } from 'expo-router'

/** Goes to a new note, which may begin on a fendle or about a thing. */
export function openNewNote(begins?: { fendleId: FendleId } | { thingId: ThingId }): void {
  router.push({ pathname: '/capture', params: begins })
}
