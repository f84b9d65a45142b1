import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'

const FAILURE_WINDOW_MS = 4000
const RECEIPT_WINDOW_MS = 2200
/** The time to notice a message, added to the time for reading it. */
const NOTICE_MS = 1000
const READ_CHARACTER_MS = 60
/** An interrupted message isn't shown again if less time than this is left. */
const MIN_RETURN_MS = 1000

export type MessageSide = 'top' | 'foot'

export type MessageRequest = {
  kind: 'receipt' | 'failure'
  text: string
  /** If the action returns a promise, the message stays until that settles. */
  action?: { label: string; spokenLabel?: string; onPress(): unknown } | null
  side?: MessageSide
  /** For a message that must stay longer than usual. With `Infinity`, it stays until it is answered. */
  minWindowMs?: number
}

export type AppMessage = Required<Omit<MessageRequest, 'minWindowMs'>> & {
  /** A unique number for each time a message is shown. */
  token: number
  shownAt: number
  windowMs: number
  /** Whether the message's action is running. */
  acting: boolean
}

export type Messages = {
  current: AppMessage | null
  /** These return after the current one, the last interrupted first. Their `windowMs` is the time they have left. */
  interrupted: readonly AppMessage[]
  lastToken: number
}

export const noMessages: Messages = { current: null, interrupted: [], lastToken: 0 }

/**
 * A plain confirmation never replaces an error or a message with a button, except while the button's action is running.
 * Anything can interrupt a message that stays until it is answered.
 */
export function withMessage(
  { current, interrupted, lastToken }: Messages,
  { kind, text, action = null, side, minWindowMs = 0 }: MessageRequest & { side: MessageSide },
  now: number,
): Messages {
  const token = lastToken + 1
  const unanswered = current?.acting ? null : current
  const stays = unanswered?.windowMs === Number.POSITIVE_INFINITY
  const isPlainReceipt = kind === 'receipt' && action === null
  if (isPlainReceipt && !stays && (unanswered?.action || unanswered?.kind === 'failure')) {
    return { current, interrupted, lastToken: token }
  }
  const usualMs = action ? UNDO_WINDOW_MS : plainWindowMs[kind]
  const windowMs = Math.max(minWindowMs, usualMs, NOTICE_MS + READ_CHARACTER_MS * text.length)
  const interrupts = kind === 'failure' || stays || windowMs === Number.POSITIVE_INFINITY
  return {
    current: { kind, text, action, side, token, shownAt: now, windowMs, acting: false },
    interrupted:
      interrupts && unanswered?.action ? [interrupt(unanswered, now), ...interrupted] : interrupted,
    lastToken: token,
  }
}

const plainWindowMs = { receipt: RECEIPT_WINDOW_MS, failure: FAILURE_WINDOW_MS }

function interrupt(message: AppMessage, now: number): AppMessage {
  return { ...message, windowMs: Math.max(0, message.shownAt + message.windowMs - now) }
}

/**
 * Hides the current message and brings back the last one that was interrupted. With a `token`, only hides the
 * message that has it.
 */
export function withoutMessage(messages: Messages, now: number, token?: number): Messages {
  const { current, interrupted, lastToken } = messages
  if (current === null || (token !== undefined && token !== current.token)) return messages
  const [next, ...rest] = interrupted.filter(({ windowMs }) => windowMs >= MIN_RETURN_MS)
  if (!next) return { current: null, interrupted: [], lastToken }
  const returning = { ...next, token: lastToken + 1, shownAt: now }
  return { current: returning, interrupted: rest, lastToken: returning.token }
}

export function withoutOffer(
  messages: Messages,
  action: NonNullable<AppMessage['action']>,
  now: number,
): Messages {
  const interrupted = messages.interrupted.filter((message) => message.action !== action)
  const others = { ...messages, interrupted }
  return messages.current?.action === action ? withoutMessage(others, now) : others
}

/** If an action fails, its message's display time starts again, so that the person can retry. */
export function withActing(
  messages: Messages,
  { token, acting }: { token: number; acting: boolean },
  now: number,
): Messages {
  const { current } = messages
  if (current?.token !== token) return messages
  const shownAt = acting ? current.shownAt : now
  return { ...messages, current: { ...current, acting, shownAt } }
}
