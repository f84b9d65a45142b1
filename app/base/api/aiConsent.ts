import { AI_CONSENT_REQUIRED_ERROR } from '@fendles/core/wire/aiConsent'
import type { Person } from '@fendles/core/wire/person'
import { z } from 'zod'

export const AI_CONSENT_SETTINGS_ROUTE = '/settings/privacy'

/** "unknown" until the server has answered. Most features treat "unknown" like "allowed". */
export type AiConsentState = 'allowed' | 'off' | 'unknown'

export function aiConsentState(person: Person | null | undefined): AiConsentState {
  switch (person?.thirdPartyAiConsent) {
    case 'allowed':
      return 'allowed'
    case 'declined':
    case null:
      return 'off'
    case undefined:
      return 'unknown'
  }
}

const refusal = z.object({ error: z.literal(AI_CONSENT_REQUIRED_ERROR) })
const refusedAnswer = z.object({ status: z.literal(403).optional(), body: refusal })

/** `value` can be an error, a response body or a stream event. */
export function isAiConsentRequired(value: unknown): boolean {
  return refusal.safeParse(value).success || refusedAnswer.safeParse(value).success
}
