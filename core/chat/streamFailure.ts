import { z } from 'zod'
import { AI_CONSENT_REQUIRED_ERROR } from '../wire/aiConsent'
import type { ChatQueueFailure } from './sendQueue'

export type StreamFailure = {
  message: string
  kind: 'network' | 'http' | 'stream'
  status: number | null
  code: string | null
}

const SENDING_FAILED = 'Something went wrong sending your message.'
export const CONNECTION_ENDED = 'The connection ended unexpectedly.'

const text = z.string().nullable().catch(null)
const failureSchema = z.object({
  kind: z.enum(['network', 'http', 'stream']).catch('stream'),
  status: z.number().nullable().catch(null),
  body: z.object({ message: text, error: text }).catch({ message: null, error: null }),
})

export function classifyStreamError(failure: unknown): StreamFailure {
  const { kind, status, body } = failureSchema.catch(failureSchema.parse({})).parse(failure)
  const message = body.message ?? SENDING_FAILED
  return { message, kind, status: kind === 'http' ? status : null, code: body.error }
}

/** HTTP statuses of a server that is unreachable, starting, busy, or requires a new sign-in. */
const TEMPORARY_STATUSES = [401, 408, 429, 502, 503, 504]

/** The server refused the question and would refuse it again. */
export function isRefusal({ kind, status }: StreamFailure): boolean {
  return kind === 'http' && status !== null && status < 500 && !TEMPORARY_STATUSES.includes(status)
}

/** If so, the question stays queued, and the failure doesn't count as an attempt to send it. */
export function isServerUnavailable({ kind, status }: StreamFailure): boolean {
  return kind === 'network' || (status !== null && TEMPORARY_STATUSES.includes(status))
}

export type ChatSendOutcome =
  | { ok: true }
  /** Without a `reason`, a retry may succeed. */
  | { ok: false; reason: ChatQueueFailure | null; failure: StreamFailure | null }

export function failedOutcome(failure: StreamFailure): ChatSendOutcome {
  return { ok: false, reason: refusalReason(failure), failure }
}

function refusalReason(failure: StreamFailure): ChatQueueFailure | null {
  if (!isRefusal(failure)) return null
  if (failure.status === 404) return 'thread_gone'
  return failure.code === AI_CONSENT_REQUIRED_ERROR ? 'ai_off' : 'refused'
}
