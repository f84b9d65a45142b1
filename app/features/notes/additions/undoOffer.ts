import { clearMessage, getMessageSnapshot } from '@fendles/app/base/frame/appMessage'

let offered: number | undefined

/** Remembers the message that shows: it offers to take the last change of a note's words back. */
export function rememberUndoOffer(): void {
  offered = getMessageSnapshot()?.token
}

/** Once the person has typed, the note can't become again what it was. */
export function endUndoOffer(): void {
  if (offered !== undefined) clearMessage(offered)
  offered = undefined
}
