/*
 * Checks how texts are cut into tokens and how changes are read from them. Fixed examples pin down
 * the readings people would expect, and a property test rebuilds the new text from the base and
 * the changes for random inputs. The last test covers when a reading counts as unsure.
 */
import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { changesBetween, readChanges } from './changeList'
import { cut, textBetween } from './cutText'

describe('cut', () => {
  // Line breaks in a row carry their count in the key, from the second one on, and trailing spaces
  // form a token with an empty key.
  test.each([
    ['buy milk ', ['buy', 'milk', '']],
    ['a\r\n\r\n\n\rb\n', ['a', '\r\n', '2\u0001\r\n', '3\u0001\n', '4\u0001\r', 'b', '\n']],
    ['- [x] café_2!', ['-', '[', 'x', ']', 'café_2', '!']],
    ['明天 cafe\u0301 👩‍👧👍🏽', ['明', '天', 'cafe\u0301', '👩‍👧', '👍🏽']],
    ['', []],
  ])('%j', (text, keys) => {
    const { keys: found, tokens, starts } = cut(text)
    expect(found).toEqual(keys)
    expect(tokens.join('')).toBe(text)
    expect(starts.at(-1)).toBe(text.length)
  })
})

describe('changesBetween', () => {
  // Each expectation lists the base text, `>` and what replaced it. With null only the number of
  // changes matters: a moved line is one removal and one addition.
  test.each([
    ['a word that grew is replaced', 'one cat', 'one cats', [' cat> cats']],
    ['a word typed', 'buy milk', 'buy oat milk', ['> oat']],
    ['only the spaces differ', 'a b c', 'a  b c', ['> ']],
    ['a repeated line removed as a whole', 'a\nb\na\nb\n', 'a\nb\n', ['a\nb\n>']],
    ['a line added in a list', '- a\n- b', '- a\n- c\n- b', ['>- c\n']],
    ['a box ticked', '- [ ] a\n- [ ] b', '- [ ] a\n- [x] b', [' ]>x]']],
    ['a line moved', 'long line one\ntwo\nthree', 'two\nthree\nlong line one', null],
  ])('%s', (_name, oldText, newText, expected) => {
    const base = cut(oldText)
    const changes = changesBetween(base, cut(newText))
    const read = changes.map(({ f, t, put }) => `${textBetween(base, f, t)}>${put}`)
    if (expected) expect(read).toEqual(expected)
    else expect(changes).toHaveLength(2)
  })

  test('always leads from the base to the other text', () => {
    // So few parts make repeated tokens likely, which is where sliding and joining have work to
    // do.
    const part = fc.constantFrom('a', 'b', ' ', '  ', '\n', '\r\n', '- [ ] ', '- [x] ', 'milk', '.')
    const text = fc.array(part, { maxLength: 40 }).map((parts) => parts.join(''))
    return fc.assert(
      fc.property(text, text, (oldText, newText) => {
        const base = cut(oldText)
        const changes = changesBetween(base, cut(newText))
        let result = ''
        let position = 0
        for (const { f, t, put, at } of changes) {
          // Changes must come in base order without overlapping, or the rebuilt text would repeat
          // base tokens.
          expect(f).toBeGreaterThanOrEqual(position)
          result += textBetween(base, position, f)
          expect(at).toBe(result.length)
          result += put
          position = t
        }
        expect(result + textBetween(base, position, base.tokens.length)).toBe(newText)
      }),
      { seed: 4, numRuns: 1000 },
    )
  })
})

test('readChanges tells where another reading is as good', () => {
  const base = cut('first line\nbuy tea\nlast line')
  expect(readChanges(base, cut('first line\nbuy black tea\nlast line')).unsure).toBeNull()
  // The single `tea` of the base can pair with either of the two new ones.
  expect(readChanges(base, cut('first line\nget tea\nmake tea\nlast line')).unsure).not.toBeNull()
})
