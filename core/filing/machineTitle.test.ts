import { expect, test } from 'vitest'
import { repairTitle } from './machineTitle'

const wordsOfLength = (length: number) => 'word '.repeat(20).slice(0, length)

test.each([
  ['puts a title on one line', ' Plum\njam ', 'Plum jam'],
  ['rejects a blank title', '  ', null],
  ['rejects the title “None”', 'None', null],
  ['keeps a word that begins like “null”', 'Nullarbor', 'Nullarbor'],
  [
    'cuts a long title, and then removes a loose end such as “with, & the”',
    `${wordsOfLength(69)} with, & the plums`,
    wordsOfLength(69),
  ],
  [
    'cuts a long title, and then removes a dash at its end',
    `${wordsOfLength(74)} — plumstones`,
    wordsOfLength(74),
  ],
  ['cuts a title that is one long word', 'x'.repeat(100), 'x'.repeat(80)],
  [
    'cuts within a long word that makes up most of the title',
    `${wordsOfLength(29)} ${'x'.repeat(80)}`,
    `${wordsOfLength(29)} ${'x'.repeat(50)}`,
  ],
  [
    'rejects a long title if only “and the” is left after cutting it',
    `${'and the '.repeat(10)} plums`,
    null,
  ],
])('%s', (_rule, title, repaired) => {
  expect(repairTitle(title)).toBe(repaired)
})
