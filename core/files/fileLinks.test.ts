import { expect, test } from 'vitest'
import { fileLink, linkedFileId, withFileNames, withoutFile } from './fileLinks'

test.each([
  [fileLink('a/1'), 'a/1'],
  ['fendles://attachment/a?b', null],
  ['fendles://attachment/a/b', null],
  ['fendles://attachment/', null],
  ['fendles://attachment/%', null],
  ['fendles://note/a', null],
])('the address %s points to file %s', (address, id) => {
  expect(linkedFileId(address)).toBe(id)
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
  ['but not another one', '![](fendles://attachment/p2)', '![](fendles://attachment/p2)'],
])('removes a file %s', (_, words, rest) => {
  expect(withoutFile(words, 'p')).toBe(rest)
})

test('replaces files with their names where they can’t be shown', () => {
  const words = `${P} ![](fendles://attachment/b) [my\\_lease](fendles://attachment/c)`
  expect(withFileNames(words)).toBe('[Us [all]] [Picture] [my_lease]')
})
