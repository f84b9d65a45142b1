import { createListeners } from '@fendles/core/values/createListeners'
import { haptic } from '@fendles/design/motion/haptics'
import { usageEvents } from '../reports/usageEvents'
import {
  type AppMessage,
  type MessageRequest,
  type Messages,
  noMessages,
  withActing,
  withMessage,
  withoutMessage,
  withoutOffer,
} from './messageRules'

let messages = noMessages
let footScopes = 0
const listeners = createListeners()

/** Shows a message about what was done or why it failed. Only one is visible at a time. */
export function showMessage(request: MessageRequest): void {
  if (request.kind === 'failure') {
    usageEvents.track('error_shown', { where: 'toast', reason: 'failure' })
  }
  const side = request.side ?? (footScopes > 0 ? 'foot' : 'top')
  change(withMessage(messages, { ...request, side }, Date.now()))
}

/** Hides the message; with a token, only if that message is still visible. */
export function clearMessage(token?: number): void {
  change(withoutMessage(messages, Date.now(), token))
}

type Offer = NonNullable<AppMessage['action']>

/** The action of the current message. */
export function getOffer(): Offer | null {
  return messages.current?.action ?? null
}

export function isOffered(offer: Offer): boolean {
  return availableOffers().includes(offer)
}

/** The actions that can still be used. An error can interrupt a message, which keeps its action and returns later. */
export function availableOffers(): Offer[] {
  return [messages.current, messages.interrupted].flatMap((message) => message?.action ?? [])
}

export function withdrawOffer(offer: Offer): void {
  // A running action keeps its message and reports its own result.
  if (messages.current?.action === offer && messages.current.acting) return
  change(withoutOffer(messages, offer, Date.now()))
}

/** Removes all messages, because their library was closed. */
export function forgetMessages(): void {
  change({ ...messages, current: null, interrupted: null })
}

/** Called by `ToastHost` when the message's action starts, or when it ends without success. */
export function setActing(token: number, acting: boolean): void {
  change(withActing(messages, { token, acting }, Date.now()))
}

/** Shows messages at the bottom of the screen until the returned function is called. */
export function enterFootScope(): () => void {
  let isOpen = true
  footScopes += 1
  return () => {
    if (isOpen) footScopes -= 1
    isOpen = false
  }
}

export function getMessageSnapshot(): AppMessage | null {
  return messages.current
}

export const subscribeMessage = listeners.subscribe

function change(next: Messages): void {
  const before = messages.current
  messages = next
  const { current } = next
  if (current === before) return
  if (current?.kind === 'failure' && current.token !== before?.token) haptic('messageFailure')
  listeners.tell()
}
