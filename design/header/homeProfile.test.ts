import { expect, test } from 'vitest'
import { type AccountPerson, homeProfile, UNKNOWN_PROFILE } from './homeProfile'

test.each<[string, AccountPerson, string]>([
  ['the first and last name', { firstName: 'ada', lastName: 'Lovelace', fullName: 'X Y' }, 'AL'],
  [
    'the full name if the last name is missing',
    { firstName: 'Ada', fullName: 'Countess Ada of Lovelace' },
    'CL',
  ],
  ['a full name with punctuation', { fullName: '(Ada) —' }, 'A'],
  ['a full name of one word', { fullName: 'ada' }, 'A'],
  ['the last name if there is no other', { lastName: 'Lovelace' }, 'L'],
  ['the email address if there is no name', { email: '_7ada@example.org' }, '7'],
  ['names with unusual letters', { firstName: '𝒜da', lastName: 'é' }, '𝒜É'],
])('takes the initials from %s', (_source, person, initials) => {
  expect(homeProfile(person).initials).toBe(initials)
})

test('has no initials if neither the name nor the email address has a letter or digit', () => {
  expect(homeProfile({ email: '@example.org' }).initials).toBe('')
})

test('only uses a picture that the person chose', () => {
  const imageUrl = 'https://example.org/ada.png'
  expect(homeProfile({ imageUrl, hasImage: true }).imageUrl).toBe(imageUrl)
  expect(homeProfile({ imageUrl, hasImage: false }).imageUrl).toBeNull()
  expect(homeProfile({ imageUrl: '', hasImage: true }).imageUrl).toBeNull()
  expect(homeProfile(null)).toEqual(UNKNOWN_PROFILE)
})
