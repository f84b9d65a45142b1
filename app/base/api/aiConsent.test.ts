import { expect, test } from 'vitest'
import { ApiError } from './ApiError'
import { isAiConsentRequired } from './aiConsent'

const body = { error: 'ai_consent_required' }

test.each([
  ['a body', body, true],
  ['a failed call', new ApiError('refused', 'http', 403, body), true],
  ['an answer without its status', { body }, true],
  ['another status', new ApiError('signed out', 'http', 401, body), false],
  ['another refusal', new ApiError('refused', 'http', 403, { error: 'not_allowed' }), false],
  ['no answer', new ApiError('offline', 'network', null), false],
  ['nothing', undefined, false],
])('%s asks for the consent: $2', (_what, value, isRequired) => {
  expect(isAiConsentRequired(value)).toBe(isRequired)
})
