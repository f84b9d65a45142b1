import type { ThingId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Opens the list of notes that mention a thing. */
export function openNotesMentioning(thingId: ThingId): void {
  openPage(`/named/${thingId}`)
}
