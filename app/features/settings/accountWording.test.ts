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
    'one change that won’t be sent automatically',
    1,
    'kept_here',
    /^1 change on this device is kept here\. It is not .* will not send it\./,
  ],
  [
    'two changes that won’t be sent automatically',
    2,
    'kept_here',
    /^2 changes on this device are kept here\. They are not .* will not send them\./,
  ],
  [
    'a change that the server refused',
    1,
    'refused',
    /^The server did not accept 1 change\. Waiting/,
  ],
  [
    'changes of which the server refused some',
    2,
    'refused_some',
    /^2 changes on this device have not reached the server\./,
  ],
  [
    'changes that the server didn’t confirm',
    3,
    'no_answer',
    /that the server saved 3 changes\. .*\n\nWait a little/,
  ],
  ['anything on a device that was signed out', 2, 'signed_out', /choose “Sign out” instead/],
  ['what the server has lost', 1, 'giving_back', /^The server has lost .*\n\nWait until/],
  [
    'changes that can’t be sent offline',
    3,
    'offline',
    /^3 changes on this device haven't .* deletes them permanently\.\n\nConnect/,
  ],
  [
    'a change that couldn’t be sent for an unknown reason',
    1,
    null,
    /^1 change on this device hasn't .* deletes it permanently\.\n\n.* keep it\.$/,
  ],
] as const)('signing out warns about losing %s', (_reason, unsent, outcome, message) => {
  expect(discardMessage(unsent, outcome)).toMatch(message)
})
