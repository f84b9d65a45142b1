import { expect, test } from 'vitest'
import { mergeLine } from './mergeLine'
import { mergeSides } from './merging/mergeSides'

test.each([
  [
    'different words changed',
    'Trip to sea',
    'Trip to the sea',
    'Our trip to sea',
    'Our trip to the sea',
  ],
  ['the same word changed', 'Trip in May', 'Trip in June', 'Trip in July', null],
  ['words added at one place', 'Trip', 'Trip today', 'Trip tomorrow', null],
  ['the same change', 'Trip', 'Trip to Rome', 'Trip to Rome', 'Trip to Rome'],
  ['first titles on two devices', '', 'Lake', 'Trip', null],
])('merges a line only if both changes fit: %s', (_name, base, stored, wanted, merged) => {
  expect(mergeLine({ merge: mergeSides }, { base, stored, wanted })).toBe(merged)
})
