import { type FendleId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Proves that the app opened the page. External links can't know this value. */
const PROOF = newId()

export function openNewNote(initial?: { fendleId: FendleId } | { thingId: ThingId }): void {
  openPage({ pathname: '/capture', params: initial && { ...initial, app: PROOF } })
}

/** False if an external link chose the note's fendle or thing. */
export function isOpenedHere(proof: string | null): boolean {
  return proof === PROOF
}
