import { expect, test } from 'vitest'
import { fileLink, linkedFileId, withFileNames, withoutFile } from './fileLinks'

test('reads the id of a file from its address', () => {
  expect(linkedFileId(fileLink('a/1'))).toBe('a/1')
})

test.each([
  'fendles://attachment/a?b',
  'fendles://attachment/a/b',
  'fendles://attachment/',
  'fendles://attachment/%',
  'fendles://note/a',
])('%s isn’t the address of a file', (address) => {
  expect(linkedFileId(address)).toBeNull()
})

const P = '![Us \\[all\\]](fendles://attachment/p)'
const BILL = '[Bill](fendles://attachment/b "x")'

test.each([
  ['on its own line', `Sun\n${P}\nRain`, 'Sun\nRain'],
  ['on the last line', `Sun\n${P}`, 'Sun'],
  ['in a text with nothing else', P, ''],
  ['among words', `Sun ${P} and ${BILL}`, `Sun  and ${BILL}`],
  ['whose link has a title', 'a [Bill](<fendles://attachment/p> "Bill")', 'a '],
  ['after an open bracket', 'Two [or 3 ![](fendles://attachment/p)', 'Two [or 3 '],
  ['whose link follows an open bracket', 'Two [or [Bill](fendles://attachment/p)', 'Two [or '],
  ['after brackets', 'Oslo\\[1\\] by night ![](fendles://attachment/p)', 'Oslo\\[1\\] by night '],
  ['whose name has brackets', 'a [Bill [new]](fendles://attachment/p)', 'a '],
  ['only if its whole id matches', '![](fendles://attachment/p2)', '![](fendles://attachment/p2)'],
])('removes a file %s', (_, words, rest) => {
  expect(withoutFile(words, 'p')).toBe(rest)
})

test('replaces files with their names where they can’t be shown', () => {
  const words = `${P} ![](fendles://attachment/b) [my\\_lease](fendles://attachment/c)`
  expect(withFileNames(words)).toBe('[Us [all]] [Picture] [my_lease]')
})
