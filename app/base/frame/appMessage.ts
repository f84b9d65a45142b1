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

/** Only one message is visible at a time. */
export function showMessage(request: MessageRequest): void {
  if (request.kind === 'failure') {
    usageEvents.track('error_shown', { where: 'toast', reason: 'failure' })
  }
  const side = request.side ?? (footScopes > 0 ? 'foot' : 'top')
  change(withMessage(messages, { ...request, side }, Date.now()))
}

/** Hides the current message. If a `token` is given, hides it only if it has that token. */
export function clearMessage(token?: number): void {
  change(withoutMessage(messages, Date.now(), token))
}

/** A message's button, such as "Undo". */
type Offer = NonNullable<AppMessage['action']>

export function getOffer(): Offer | null {
  return messages.current?.action ?? null
}

export function isOffered(offer: Offer): boolean {
  return availableOffers().includes(offer)
}

/** Includes the actions of interrupted messages, because those return. */
export function availableOffers(): Offer[] {
  return [messages.current, ...messages.interrupted].flatMap((message) => message?.action ?? [])
}

export function withdrawOffer(offer: Offer): void {
  // A message stays while its action is running, so that the person can retry if the action fails.
  if (messages.current?.action === offer && messages.current.acting) return
  change(withoutOffer(messages, offer, Date.now()))
}

/** Called when the library is closed. */
export function forgetMessages(): void {
  change({ ...messages, current: null, interrupted: [] })
}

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
