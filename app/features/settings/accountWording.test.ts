import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { accountName, discardMessage } from './accountWording'

test.each([
  ['Nora Lindholm', 'nora@example.org', 'Nora Lindholm'],
  [null, 'nora@example.org', 'nora'],
  [' ', '', 'You'],
])('shows the name %j with the address %j as %s', (fullName, emailAddress, name) => {
  expect(accountName({ id: idFrom('person'), fullName, emailAddress })).toBe(name)
})

test.each([
  [1, 'kept_here', /^1 change on this device is kept here\. It is not .* will not send it\./],
  [
    2,
    'kept_here',
    /^2 changes on this device are kept here\. They are not .* will not send them\./,
  ],
  [1, 'refused', /^The server did not accept 1 change\. Waiting/],
  [1, 'refused_some', /^1 change on this device has not reached the server\./],
  [3, 'no_answer', /that the server saved 3 changes\. .*\n\nWait a little/],
  [3, 'offline', /^3 changes on this device haven't .* deletes them permanently\.\n\nConnect/],
  [1, null, /^1 change on this device hasn't .* deletes it permanently\.\n\n.* keep it\.$/],
] as const)(
  'says why %i changes would be lost if sending them ended with "%s"',
  (unsent, outcome, message) => {
    expect(discardMessage(unsent, outcome)).toMatch(message)
  },
)
