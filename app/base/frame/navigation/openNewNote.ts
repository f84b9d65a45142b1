import { type FendleId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Another one each time that the app starts, so no link from outside can have it. */
const PROOF = newId()

/** Goes to a new note, which may begin on a fendle or about a thing. */
export function openNewNote(begins?: { fendleId: FendleId } | { thingId: ThingId }): void {
  openPage({ pathname: '/capture', params: begins && { ...begins, app: PROOF } })
}

/** Whether the person came to a new note by a press in the app. Any page can link there too. */
export function isOpenedHere(proof: string | null): boolean {
  return proof === PROOF
}
