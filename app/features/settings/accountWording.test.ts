import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { accountName, discardMessage } from './accountWording'

test.each([
  ['the full name', 'Nora Lindholm', 'nora@example.org', 'Nora Lindholm'],
  ['the start of the email address if there is no name', null, 'nora@example.org', 'nora'],
  ['“You” if there is neither a name nor an address', ' ', '', 'You'],
])('shows %s for an account', (_what, fullName, emailAddress, name) => {
  expect(accountName({ id: idFrom('person'), fullName, emailAddress })).toBe(name)
})

test.each([
  [
    'one isn’t sent automatically',
    1,
    'kept_here',
    /^1 change on this device is kept here\. It is not .* will not send it\./,
  ],
  [
    'two aren’t sent automatically',
    2,
    'kept_here',
    /^2 changes on this device are kept here\. They are not .* will not send them\./,
  ],
  ['the server refused them', 1, 'refused', /^The server did not accept 1 change\. Waiting/],
  [
    'the server refused some of them',
    1,
    'refused_some',
    /^1 change on this device has not reached the server\./,
  ],
  [
    'the server didn’t answer',
    3,
    'no_answer',
    /that the server saved 3 changes\. .*\n\nWait a little/,
  ],
  [
    'the phone is offline',
    3,
    'offline',
    /^3 changes on this device haven't .* deletes them permanently\.\n\nConnect/,
  ],
  [
    'sending them failed',
    1,
    null,
    /^1 change on this device hasn't .* deletes it permanently\.\n\n.* keep it\.$/,
  ],
] as const)('says why unsent changes would be lost if %s', (_reason, unsent, outcome, message) => {
  expect(discardMessage(unsent, outcome)).toMatch(message)
})
