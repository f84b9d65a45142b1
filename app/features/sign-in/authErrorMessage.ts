import { recordOf } from '@fendles/core/values/recordOf'
import { ApiError } from '../../base/api/ApiError'

const UNREACHABLE = 'Fendles can’t reach the server. Check your connection and try again.'
const UNKNOWN = 'Something went wrong. Please try again.'

export function authErrorMessage(failure: unknown): string {
  if (!(failure instanceof ApiError)) return UNKNOWN
  if (failure.kind === 'network') return UNREACHABLE
  const { message } = recordOf(failure.body)
  return typeof message === 'string' && isLegibleMessage(message) ? message.trim() : UNKNOWN
}

const MAX_MESSAGE_LENGTH = 200

const TECHNICAL_PATTERNS = [
  '://',
  /\.(swift|tsx?|jsx?|mm?|java|kt)\b/i,
  // A line of a stack trace.
  /\bat\s+\w+\s*\(/,
  /[{}[\]<>]/,
]

export function isLegibleMessage(text: string): boolean {
  const message = text.trim()
  if (message.length > MAX_MESSAGE_LENGTH) return false
  return (
    /[a-z]/.test(message) && !TECHNICAL_PATTERNS.some((pattern) => message.search(pattern) >= 0)
  )
}
