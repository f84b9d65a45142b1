import { expect, test } from 'vitest'
import { fendleChangeWords } from './fendleChangeWords'

test.each([
  [['Garden'], [], 'Added to Garden'],
  [[], ['Inbox'], 'Removed from Inbox'],
  [['Garden'], ['Inbox'], 'Moved to Garden'],
  [['Garden', 'Home'], [], 'Fendles updated'],
  [['Garden'], ['Home', 'Trips'], 'Fendles updated'],
])('onto %j and off %j: %s', (added, removed, words) => {
  expect(fendleChangeWords(added, removed)).toBe(words)
})
