import type { ThingId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Goes to the notes that a thing is on. */
export function openNotesNaming(thingId: ThingId): void {
  openPage(`/named/${thingId}`)
}
