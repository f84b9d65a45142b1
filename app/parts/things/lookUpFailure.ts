import { ApiError } from '../../base/api/ApiError'
import { isAiConsentRequired } from '../../base/api/aiConsent'

export type LookUpFailure =
  | 'offline'
  | 'unreadable'
  | 'gone'
  /** The person chose a film whose title doesn't match the name of the saved film. */
  | 'not_a_candidate'
  | 'too_many'
  | 'ai_off'
  | 'server'

const BY_STATUS = new Map<number | null, LookUpFailure>([
  [404, 'gone'],
  [422, 'not_a_candidate'],
  [429, 'too_many'],
])

export function lookUpFailureOf(error: unknown): LookUpFailure {
  if (isAiConsentRequired(error)) return 'ai_off'
  if (!(error instanceof ApiError)) return 'server'
  if (error.kind === 'network') return 'offline'
  if (error.kind === 'parse') return 'unreadable'
  return BY_STATUS.get(error.status) ?? 'server'
}
