import { clearMessage, getMessageSnapshot } from '@fendles/app/base/frame/appMessage'

let messageWithUndo: number | undefined

/** Call this while the message that offers to undo the last text change is visible. */
export function rememberUndoOffer(): void {
  messageWithUndo = getMessageSnapshot()?.token
}

/** Hides the message with "Undo". Call this when the person types, because the change can no longer be undone then. */
export function endUndoOffer(): void {
  if (messageWithUndo !== undefined) clearMessage(messageWithUndo)
  messageWithUndo = undefined
}
