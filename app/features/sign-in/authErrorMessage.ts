import { recordOf } from '@fendles/core/values/recordOf'
import { ApiError } from '../../base/api/ApiError'

const UNREACHABLE = 'Fendles can’t reach the server. Check your connection and try again.'
const UNKNOWN = 'Something went wrong. Please try again.'

/** What the person reads when a step of signing in failed. */
export function authErrorMessage(failure: unknown): string {
  if (!(failure instanceof ApiError)) return UNKNOWN
  if (failure.kind === 'network') return UNREACHABLE
  const { message } = recordOf(failure.body)
  return typeof message === 'string' && isLegibleMessage(message) ? message.trim() : UNKNOWN
}

const MAX_MESSAGE_LENGTH = 200

/** What only a programmer could read. */
const MACHINE_MARKS = [
  '://',
  /\.(swift|tsx?|jsx?|mm?|java|kt)\b/i,
  // A line of a stack trace.
  /\bat\s+\w+\s*\(/,
  /[{}[\]<>]/,
]

/** Whether words that come from outside are a sentence for people. */
export function isLegibleMessage(text: string): boolean {
  const message = text.trim()
  if (message.length > MAX_MESSAGE_LENGTH) return false
  return /[a-z]/.test(message) && !MACHINE_MARKS.some((mark) => message.search(mark) >= 0)
}
