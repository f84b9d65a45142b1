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

/** Tells the person what was done or couldn't be done. There is one message at a time. */
export function showMessage(request: MessageRequest): void {
  if (request.kind === 'failure') {
    usageEvents.track('error_shown', { where: 'toast', reason: 'failure' })
  }
  const side = request.side ?? (footScopes > 0 ? 'foot' : 'top')
  change(withMessage(messages, { ...request, side }, Date.now()))
}

/** Takes the message away; with a token only that one, if it still shows. */
export function clearMessage(token?: number): void {
  change(withoutMessage(messages, Date.now(), token))
}

type Offer = NonNullable<AppMessage['action']>

/** What the message that shows offers. */
export function getOffer(): Offer | null {
  return messages.current?.action ?? null
}

export function isOffered(offer: Offer): boolean {
  return offersLeft().includes(offer)
}

/** Those that the person can still take, also one that comes back after a failure. */
export function offersLeft(): Offer[] {
  return [messages.current, messages.interrupted].flatMap((message) => message?.action ?? [])
}

export function withdrawOffer(offer: Offer): void {
  // Its own work settles the matter too, and then says so.
  if (messages.current?.action === offer && messages.current.acting) return
  change(withoutOffer(messages, offer, Date.now()))
}

/** Takes all of them away, once the library that they speak of has closed. */
export function forgetMessages(): void {
  change({ ...messages, current: null, interrupted: null })
}

/** For the host: the message's action runs, or has ended without success. */
export function setActing(token: number, acting: boolean): void {
  change(withActing(messages, { token, acting }, Date.now()))
}

/** Later messages show at the foot of the screen until the returned function is called. */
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
