import { expect, test } from 'vitest'
import { MARK_BIT } from '../document'
import { findMarkSpans } from './markSpans'

function marksIn(text: string, markBits = 0): string[] {
  return findMarkSpans([{ kind: 'text', text }], markBits).map(({ mark, color, open, close }) => {
    const words = text.slice(open.at + open.length, close.at)
    return `${mark === 'underline' ? mark : color}: ${words}`
  })
}

test.each([
  ['a ++b++ c', ['underline: b']],
  ['a++b++c', ['underline: b']],
  ['a ++ b ++ c', []],
  ['+++a+++', []],
  ['++a', []],
  ['==a== =={green}b==', ['yellow: a', 'green: b']],
  ['==a===={green}b==', ['yellow: a', 'green: b']],
  // “====” only separates highlights of different colours.
  ['=={green}a===={green}b==', ['green: a===={green}b']],
  ['==a===={yellow}b==', ['yellow: a===={yellow}b']],
  ['=={yellow}a==', ['yellow: {yellow}a']],
  ['++a ==b++ c==', ['underline: a ==b']],
  ['==a ++b++ c==', ['yellow: a ++b++ c', 'underline: b']],
  ['😀++(a)++😀', ['underline: (a)']],
])('finds the marks in "%s"', (text, marks) => {
  expect(marksIn(text)).toEqual(marks)
})

test('doesn’t look for a mark inside another of the same kind', () => {
  expect(marksIn('++a++ ==b==', MARK_BIT.underline)).toEqual(['yellow: b'])
  expect(marksIn('++a++ ==b==', MARK_BIT.highlight)).toEqual(['underline: a'])
})
