import { ApiError } from '@fendles/app/base/api/ApiError'
import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { z } from 'zod'

export type StartFailure =
  | { kind: 'rate_limited'; retryAt: number | null }
  | {
      kind:
        | 'not_started'
        | 'already_running'
        | 'ai_off'
        | 'no_model'
        | 'balance_unknown'
        | 'balance_low'
        | 'no_notes'
        | 'too_early'
    }

const refusal = z
  .object({
    error: z.string().optional().catch(undefined),
    retryAfterSeconds: z.number().positive().optional().catch(undefined),
  })
  .catch({})

export function startFailure(error: unknown, now: number): StartFailure {
  const { status, body } = error instanceof ApiError ? error : { status: null, body: undefined }
  const { error: reason, retryAfterSeconds } = refusal.parse(body)
  if (status === 409) return { kind: 'already_running' }
  if (isAiConsentRequired({ status, body })) return { kind: 'ai_off' }
  if (status === 429) {
    const retryAt = retryAfterSeconds ? now + Math.ceil(retryAfterSeconds) * 1000 : null
    return { kind: 'rate_limited', retryAt }
  }
  if (status === 503) {
    const isMoney = reason === 'balance_unknown' || reason === 'balance_low'
    return { kind: isMoney ? reason : 'no_model' }
  }
  if (status === 400 && reason === 'empty_library') return { kind: 'no_notes' }
  if (status === 400 && reason === 'library_too_small') return { kind: 'too_early' }
  return { kind: 'not_started' }
}
