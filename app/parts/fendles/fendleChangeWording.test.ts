import { expect, test } from 'vitest'
import { fendleChangeWording } from './fendleChangeWording'

test.each([
  ['Added to Garden', 'a fendle was added', ['Garden'], []],
  ['Removed from Inbox', 'a fendle was removed', [], ['Inbox']],
  ['Moved to Garden', 'a fendle replaced another', ['Garden'], ['Inbox']],
  ['Fendles updated', 'two fendles were added', ['Garden', 'Home'], []],
  ['Fendles updated', 'a fendle replaced two others', ['Garden'], ['Home', 'Trips']],
])('says “%s” if %s', (wording, _case, added, removed) => {
  expect(fendleChangeWording(added, removed)).toBe(wording)
})
