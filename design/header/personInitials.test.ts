import { expect, test } from 'vitest'
import { personInitials } from './personInitials'

test.each([
  ['the first and last name', 'Countess Ada of Lovelace', 'CL'],
  ['a name with punctuation', '(Ada) —', 'A'],
  ['a single name', 'ada', 'A'],
  ['names with unusual letters', '𝒜da é', '𝒜É'],
  ['the email address if there is no name', null, '7'],
])('takes the initials from %s', (_source, fullName, initials) => {
  expect(personInitials({ fullName, emailAddress: '_7ada@example.org' })).toBe(initials)
})

test('there are no initials if neither the name nor the email address has a letter or digit', () => {
  expect(personInitials({ fullName: null, emailAddress: '@example.org' })).toBe('')
})
