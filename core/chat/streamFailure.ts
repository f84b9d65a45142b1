import { z } from 'zod'
import { AI_CONSENT_REQUIRED_ERROR } from '../wire/aiConsent'
import type { ChatQueueFailure } from './sendQueue'

/** Why a stream of the chat ended early. */
export type StreamFailure = {
  /** As people read it. */
  message: string
  kind: 'network' | 'http' | 'stream'
  status: number | null
  /** The server's own name for it. */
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

/** Reads whatever a request failed with. */
export function classifyStreamError(failure: unknown): StreamFailure {
  const { kind, status, body } = failureSchema.catch(failureSchema.parse({})).parse(failure)
  const message = body.message ?? SENDING_FAILED
  return { message, kind, status: kind === 'http' ? status : null, code: body.error }
}

/** Statuses of a server that is away, starting or busy, or waits for a new sign-in. */
const PASSING_STATUSES = [401, 408, 429, 502, 503, 504]

/** The server said no, and would again. */
export function isRefusal({ kind, status }: StreamFailure): boolean {
  return kind === 'http' && status !== null && status < 500 && !PASSING_STATUSES.includes(status)
}

/** Nothing of it reached the server's own work, so it says nothing against the question. */
export function isNoAnswer({ kind, status }: StreamFailure): boolean {
  return kind === 'network' || (status !== null && PASSING_STATUSES.includes(status))
}

/** What became of bringing a question to the server. */
export type ChatSendOutcome =
  | { ok: true }
  /** Without a `reason`, another try may succeed. */
  | { ok: false; reason: ChatQueueFailure | null; failure: StreamFailure | null }

export function failedOutcome(failure: StreamFailure): ChatSendOutcome {
  return { ok: false, reason: refusalReason(failure), failure }
}

function refusalReason(failure: StreamFailure): ChatQueueFailure | null {
  if (!isRefusal(failure)) return null
  if (failure.status === 404) return 'thread_gone'
  return failure.code === AI_CONSENT_REQUIRED_ERROR ? 'ai_off' : 'refused'
}
