import { expect, test } from 'vitest'
import { repairTitle } from './machineTitle'

const words = (length: number) => 'word '.repeat(20).slice(0, length)

test.each([
  ['a short one', ' Plum jam ', 'Plum jam'],
  ['blanks', '  ', null],
  ['the word “none”', 'None', null],
  ['a real word', 'Nullarbor', 'Nullarbor'],
  ['a cut between words', `${words(69)} with, & the plums`, words(69)],
  ['a cut inside a word', `${words(74)} — plumstones`, words(74)],
  ['one long word', 'x'.repeat(100), 'x'.repeat(80)],
  ['one long word at the end', `${words(29)} ${'x'.repeat(80)}`, `${words(29)} ${'x'.repeat(50)}`],
  ['nothing but loose ends', `${'and the '.repeat(10)} plums`, null],
])('cleans up a title from a model: %s', (_what, title, repaired) => {
  expect(repairTitle(title)).toBe(repaired)
})
