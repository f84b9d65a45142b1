import { expect, test } from 'vitest'
import { fendleChangeWording } from './fendleChangeWording'

test.each([
  [['Garden'], [], 'Added to Garden'],
  [[], ['Inbox'], 'Removed from Inbox'],
  [['Garden'], ['Inbox'], 'Moved to Garden'],
  [['Garden', 'Home'], [], 'Fendles updated'],
  [['Garden'], ['Home', 'Trips'], 'Fendles updated'],
])('added to %j, removed from %j: %s', (added, removed, words) => {
  expect(fendleChangeWording(added, removed)).toBe(words)
})
