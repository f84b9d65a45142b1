import { expect, test } from 'vitest'
import { ApiError } from '../../base/api/ApiError'
import { authErrorMessage, isLegibleMessage } from './authErrorMessage'

test.each([
  'That address and password don’t match.',
  `${'a'.repeat(199)}.`,
  'Failed in Notes.txt',
  'Meet at Ana’s (upstairs)',
])('accepts "%s" as a message for people', (text) => {
  expect(isLegibleMessage(text)).toBe(true)
})

test.each([
  `${'a'.repeat(200)}.`,
  '  ',
  'See https://status.example',
  'Failed in SignIn.tsx',
  'Error at handleSubmit (line 3)',
  '{"error":"nope"}',
  'FORBIDDEN 403',
])('rejects "%s" as a message for people', (text) => {
  expect(isLegibleMessage(text)).toBe(false)
})

const refusal = (body: unknown) => new ApiError('/auth/sign-in responded 422', 'http', 422, body)

test.each([
  [
    'a refusal that explains itself',
    refusal({ message: 'That code doesn’t match.' }),
    'That code doesn’t',
  ],
  ['an error page from a proxy', refusal('<html>Bad gateway</html>'), 'Something went wrong.'],
  ['no answer', new ApiError('Network error calling /auth', 'network', null), 'can’t reach'],
  ['a bug in our code', new TypeError('undefined is not a function'), 'Something went wrong.'],
])('shows a message for %s', (_what, failure, words) => {
  expect(authErrorMessage(failure)).toContain(words)
})
