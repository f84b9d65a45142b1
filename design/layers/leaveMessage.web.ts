import { createListeners } from '@fendles/core/values/createListeners'

const listeners = createListeners()

/** Call this when the button of a message, such as "Undo", has done its work. The focus then returns to the page. */
export const leaveMessage = () => listeners.tell()

export const onMessageLeft = listeners.subscribe

/** Whether the focus is on a message's button, or nowhere because that button has disappeared. */
export function isFocusOnMessage(): boolean {
  const { activeElement } = document
  return activeElement === document.body || activeElement?.closest('[role=alert]') !== null
}
