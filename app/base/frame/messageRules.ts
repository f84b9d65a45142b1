import { UNDO_WINDOW_MS } from '@fendles/core/ids/limits'

const FAILURE_WINDOW_MS = 4000
const RECEIPT_WINDOW_MS = 2200
/** A long message stays as long as it takes to see and read it. */
const NOTICED_MS = 1000
const READ_LETTER_MS = 60
/** An interrupted message with less time left would be gone before it is read. */
const WORTH_RETURNING_MS = 1000

export type MessageSide = 'top' | 'foot'

export type MessageRequest = {
  kind: 'receipt' | 'failure'
  text: string
  /** The one thing to do about it. A promise keeps the message up until it settles. */
  action?: { label: string; onPress(): unknown } | null
  side?: MessageSide
}

export type AppMessage = Required<MessageRequest> & {
  /** Names this showing of the message; none is used twice. */
  token: number
  /** Milliseconds of the clock from which the window counts. */
  shownAt: number
  windowMs: number
  /** Its action is running. */
  acting: boolean
}

export type Messages = {
  current: AppMessage | null
  /** What a failure pushed aside, with what was left of its window. */
  interrupted: AppMessage | null
  lastToken: number
}

export const noMessages: Messages = { current: null, interrupted: null, lastToken: 0 }

/** A plain receipt waits for nobody: it is dropped where a failure or an offer is still to be read. */
export function withMessage(
  { current, interrupted, lastToken }: Messages,
  { kind, text, action = null, side }: MessageRequest & { side: MessageSide },
  now: number,
): Messages {
  const token = lastToken + 1
  const standing = current?.acting ? null : current
  const isPlainReceipt = kind === 'receipt' && action === null
  if (isPlainReceipt && (standing?.action || standing?.kind === 'failure')) {
    return { current, interrupted, lastToken: token }
  }
  const usualMs = action ? UNDO_WINDOW_MS : plainWindowMs[kind]
  const windowMs = Math.max(usualMs, NOTICED_MS + READ_LETTER_MS * text.length)
  return {
    current: { kind, text, action, side, token, shownAt: now, windowMs, acting: false },
    interrupted: kind === 'failure' && standing?.action ? interrupt(standing, now) : interrupted,
    lastToken: token,
  }
}

const plainWindowMs = { receipt: RECEIPT_WINDOW_MS, failure: FAILURE_WINDOW_MS }

function interrupt(message: AppMessage, now: number): AppMessage {
  return { ...message, windowMs: Math.max(0, message.shownAt + message.windowMs - now) }
}

/** Ends the current message, or with a token only that one; an interrupted message comes back. */
export function withoutMessage(messages: Messages, now: number, token?: number): Messages {
  const { current, interrupted, lastToken } = messages
  if (current === null || (token !== undefined && token !== current.token)) return messages
  if (interrupted === null || interrupted.windowMs < WORTH_RETURNING_MS) {
    return { current: null, interrupted: null, lastToken }
  }
  const returning = { ...interrupted, token: lastToken + 1, shownAt: now }
  return { current: returning, interrupted: null, lastToken: returning.token }
}

/** Takes an offer away wherever it stands: what it is about was settled another way. */
export function withoutOffer(
  messages: Messages,
  action: NonNullable<AppMessage['action']>,
  now: number,
): Messages {
  if (messages.interrupted?.action === action) return { ...messages, interrupted: null }
  return messages.current?.action === action ? withoutMessage(messages, now) : messages
}

/** An action that ends without success gives its message a fresh window, to be tried again. */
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
