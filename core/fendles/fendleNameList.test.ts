import { expect, test } from 'vitest'
import { fendleNameList } from './fendleNameList'

test.each([
  [[], ''],
  [['Work'], 'Work'],
  [['Work', 'Home'], 'Work and Home'],
  [['Work', 'Home', 'Trips'], 'Work, Home and 1 more'],
  [['Work', 'Home', 'Trips', 'Food', 'Art'], 'Work, Home and 3 more'],
])('writes the names %j as %j', (names, words) => {
  expect(fendleNameList(names)).toBe(words)
})
