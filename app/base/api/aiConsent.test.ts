import { expect, test } from 'vitest'
import { ApiError } from './ApiError'
import { isAiConsentRequired } from './aiConsent'

const body = { error: 'ai_consent_required' }

test.each([
  ['the response’s body', body, true],
  ['an error with status 403', new ApiError('refused', 'http', 403, body), true],
  ['a response without a status', { body }, true],
  ['an error with status 401', new ApiError('signed out', 'http', 401, body), false],
  [
    'an error with another code',
    new ApiError('refused', 'http', 403, { error: 'not_allowed' }),
    false,
  ],
  ['a network error', new ApiError('offline', 'network', null), false],
  ['undefined', undefined, false],
])('%s says that the AI consent is missing: $2', (_what, value, isRequired) => {
  expect(isAiConsentRequired(value)).toBe(isRequired)
})
