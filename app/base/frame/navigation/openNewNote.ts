import { type FendleId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** A new value at each start, so that an external link can't contain it. */
const PROOF = newId()

export function openNewNote(initial?: { fendleId: FendleId } | { thingId: ThingId }): void {
  openPage({ pathname: '/capture', params: initial && { ...initial, app: PROOF } })
}

/** False if an external link chose the note's fendle or thing. Any web page can contain such a link. */
export function isOpenedHere(proof: string | null): boolean {
  return proof === PROOF
}
