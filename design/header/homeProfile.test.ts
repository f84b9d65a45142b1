import { expect, test } from 'vitest'
import { type AccountPerson, homeProfile, UNKNOWN_PROFILE } from './homeProfile'

test.each<[AccountPerson, string]>([
  [{ firstName: 'ada', lastName: 'Lovelace', fullName: 'X Y' }, 'AL'],
  [{ firstName: 'Ada', fullName: 'Countess Ada of Lovelace' }, 'CL'],
  [{ fullName: '(Ada) —' }, 'A'],
  [{ fullName: 'ada' }, 'A'],
  [{ lastName: 'Lovelace' }, 'L'],
  [{ email: '_7ada@example.org' }, '7'],
  [{ firstName: '𝒜da', lastName: 'é' }, '𝒜É'],
  [{ email: '@example.org' }, ''],
])('%j has the initials "%s"', (person, initials) => {
  expect(homeProfile(person).initials).toBe(initials)
})

test('only uses a picture that the person chose', () => {
  const imageUrl = 'https://example.org/ada.png'
  expect(homeProfile({ imageUrl, hasImage: true }).imageUrl).toBe(imageUrl)
  expect(homeProfile({ imageUrl, hasImage: false }).imageUrl).toBeNull()
  expect(homeProfile({ imageUrl: '', hasImage: true }).imageUrl).toBeNull()
  expect(homeProfile(null)).toEqual(UNKNOWN_PROFILE)
})
