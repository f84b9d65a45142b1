import { expect, test } from 'vitest'
import { ApiError } from './ApiError'
import { isAiConsentRequired } from './aiConsent'

const body = { error: 'ai_consent_required' }

test.each([
  ['a response’s body', body],
  ['an error with status 403', new ApiError('refused', 'http', 403, body)],
  ['a response without a status', { body }],
])('recognizes a missing AI consent from %s', (_what, value) => {
  expect(isAiConsentRequired(value)).toBe(true)
})

test.each([
  ['an error with status 401', new ApiError('signed out', 'http', 401, body)],
  ['an error with another code', new ApiError('refused', 'http', 403, { error: 'not_allowed' })],
  ['a network error', new ApiError('offline', 'network', null)],
  ['undefined', undefined],
])('doesn’t mistake %s for a missing AI consent', (_what, value) => {
  expect(isAiConsentRequired(value)).toBe(false)
})
