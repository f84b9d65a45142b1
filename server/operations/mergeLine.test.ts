import { expect, test } from 'vitest'
import { mergeLine } from './mergeLine'
import { mergeSides } from './merging/mergeSides'

test.each([
  [
    'merges changes of different words',
    'Trip to sea',
    'Trip to the sea',
    'Our trip to sea',
    'Our trip to the sea',
  ],
  [
    'doesn’t merge two changes of the same word',
    'Trip in May',
    'Trip in June',
    'Trip in July',
    null,
  ],
  [
    'doesn’t merge words that were added at the same place',
    'Trip',
    'Trip today',
    'Trip tomorrow',
    null,
  ],
  ['merges two changes that are the same', 'Trip', 'Trip to Rome', 'Trip to Rome', 'Trip to Rome'],
  ['doesn’t merge two new titles for a note that had none', '', 'Lake', 'Trip', null],
])('%s', (_title, base, stored, wanted, merged) => {
  expect(mergeLine({ merge: mergeSides }, { base, stored, wanted })).toBe(merged)
})
