import type { ThingId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

export function openNotesMentioning(thingId: ThingId): void {
  openPage(`/named/${thingId}`)
}
