import { expect, test } from 'vitest'
import type { Inline } from './document'
import { findMarkSpans } from './markSpans'
import { demoteMarks, withoutMarkCharacters } from './marks'

/** Each mark as its colour or "underline" with its words. */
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
  ['=={green}a===={green}b==', ['green: a===={green}b']],
  ['==a===={yellow}b==', ['yellow: a===={yellow}b']],
  ['=={yellow}a==', ['yellow: {yellow}a']],
  ['++a ==b++ c==', ['underline: a ==b']],
  ['==a ++b++ c==', ['yellow: a ++b++ c', 'underline: b']],
  ['😀++(a)++😀', ['underline: (a)']],
])('marks in %s', (text, marks) => {
  expect(marksIn(text)).toEqual(marks)
})

test('looks for no mark inside its own kind', () => {
  expect(marksIn('++a++ ==b==', 1)).toEqual(['yellow: b'])
  expect(marksIn('++a++ ==b==', 2)).toEqual(['underline: a'])
})

test('two highlights in a row part where their signs meet', () => {
  const text = (words: string): Inline => ({ type: 'text', text: words })
  const demoted = demoteMarks([
    { type: 'highlight', color: 'green', children: [text('a')] },
    { type: 'highlight', color: 'yellow', children: [text('b')] },
  ])
  expect(demoted.map((node) => (node.type === 'text' ? node.text : '?'))).toEqual([
    ...['=={green}', 'a', '=='],
    ...['=={yellow}', 'b', '=='],
  ])
})

test.each([
  ['a ++b++\n=={pink}c== d', 'a b\nc d'],
  ['`a ++b++`', '`a ++b++`'],
  ['\\++a++', '\\++a++'],
  ['https://example.com/++a++ and ++b++', 'https://example.com/++a++ and b'],
  ['no signs', 'no signs'],
])('%s without its signs', (text, expected) => {
  expect(withoutMarkCharacters(text)).toBe(expected)
})

test('separators inside signs are looked through', () => {
  expect(withoutMarkCharacters('++|plum| tree++', '|')).toBe('|plum| tree')
})
