import { expect, test } from 'vitest'
import { ApiError } from '../../base/api/ApiError'
import { authErrorMessage, isLegibleMessage } from './authErrorMessage'

test.each([
  ['That address and password don’t match.', true],
  [`${'a'.repeat(199)}.`, true],
  [`${'a'.repeat(200)}.`, false],
  ['  ', false],
  ['See https://status.example', false],
  ['Failed in SignIn.tsx', false],
  ['Failed in Notes.txt', true],
  ['Error at handleSubmit (line 3)', false],
  ['Meet at Ana’s (upstairs)', true],
  ['{"error":"nope"}', false],
  ['FORBIDDEN 403', false],
])('people can read the message "%s": %s', (text, legible) => {
  expect(isLegibleMessage(text)).toBe(legible)
})

const refusal = (body: unknown) => new ApiError('/auth/sign-in responded 422', 'http', 422, body)

test.each([
  ['the server’s own words', refusal({ message: 'That code doesn’t match.' }), 'That code doesn’t'],
  ['a page of a proxy', refusal('<html>Bad gateway</html>'), 'Something went wrong.'],
  ['no answer', new ApiError('Network error calling /auth', 'network', null), 'can’t reach'],
  ['a fault of ours', new TypeError('undefined is not a function'), 'Something went wrong.'],
])('shows a message for %s', (_what, failure, words) => {
  expect(authErrorMessage(failure)).toContain(words)
})
