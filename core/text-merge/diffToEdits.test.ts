/*
 * Checks that `diffToEdits` returns edits which rebuild the new text, and that they stand where a
 * reader would expect them. Fixed cases pin exact offsets, while random texts check only the rules
 * that hold for any budget. `applyTextEdits` serves as the independent check that edits lead to
 * the new text. The last test covers `refineEdits`, which runs the same diff inside single
 * replacements.
 */
import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { processorTime } from '../values/testProcessorTime'
import { type DiffOptions, diffToEdits, refineEdits } from './diffToEdits'
import { applyTextEdits } from './textEdits'

describe('diffToEdits', () => {
  // Edits are given as from, to and inserted text, with offsets in the old text, while the caret
  // counts in the new text. For `x\nyyz` with caret 4, the added letter has length 1, so it should
  // start at 4 - 1 = 3; caret 3 gives 2. The two emoji of the replacement case share their first
  // code unit, so a plain comparison would change only offset 2 to 3.
  test.each<[string, string, string, DiffOptions, [number, number, string][]]>([
    ['finds no edits in equal texts, even if the budget is invalid', 'a', 'a', { budget: -1 }, []],
    ['puts an added letter at the line start', 'x\nyz', 'x\nyyz', {}, [[2, 2, 'y']]],
    ['puts a typed letter before caret 4', 'x\nyz', 'x\nyyz', { caret: 4 }, [[3, 3, 'y']]],
    ['puts a typed letter before caret 3', 'x\nyz', 'x\nyyz', { caret: 3 }, [[2, 2, 'y']]],
    ['removes an equal letter at the line start', 'x\nyyz', 'x\nyz', {}, [[2, 3, '']]],
    ['removes the letter at the caret', 'aaa', 'aa', { caret: 0 }, [[0, 1, '']]],
    ['removes the last letter if all are equal', 'aaa', 'aa', {}, [[2, 3, '']]],
    ['adds a whole word before a similar one', 'a w3 b', 'a w37 w3 b', {}, [[2, 2, 'w37 ']]],
    ['adds a repeated letter at the end', 'ab', 'abb', {}, [[2, 2, 'b']]],
    ['adds a repeated letter before the caret', 'ab', 'abb', { caret: 2 }, [[1, 1, 'b']]],
    ['replaces a whole emoji if only half of its code changed', 'a😀b', 'a😁b', {}, [[1, 3, '😁']]],
    ['adds a whole emoji next to an equal one', '😀', '😀😀', {}, [[2, 2, '😀']]],
    [
      'replaces all changed text as a whole if the budget is 0',
      'one two three',
      'one 2 and three',
      { budget: 0 },
      [[4, 7, '2 and']],
    ],
    ['accepts the largest budget', 'cat', 'cut', { budget: 1_000_000 }, [[1, 2, 'u']]],
    [
      'keeps distant changes apart',
      'one long line\nkept as it is\nlast long line',
      'one longer line\nkept as it is\nlast short line',
      {},
      [
        [8, 8, 'er'],
        [33, 37, 'short'],
      ],
    ],
  ])('%s', (_name, oldText, newText, options, expected) => {
    const edits = diffToEdits(oldText, newText, options)
    expect(edits.map(({ from, to, insert }) => [from, to, insert])).toEqual(expected)
  })

  // The texts must differ here, because equal texts return before the budget is looked at.
  test.each([1.5, -1, 1_000_001])('refuses a budget of %s', (budget) => {
    expect(() => diffToEdits('a', 'b', { budget })).toThrow(
      new RangeError(`budget must be a whole number of steps from 0 to 1000000 (got ${budget})`),
    )
  })

  const words = fc.constantFrom('a', 'b', ' ', '\n', '\r\n', 'word', '- [ ] ', '😀', '😁', '\ud83d')
  const text = fc.array(words, { maxLength: 60 }).map((parts) => parts.join(''))

  test('returns exact, separate edits that split no surrogate pairs, whatever the budget', () =>
    fc.assert(
      fc.property(text, text, fc.nat(400), fc.boolean(), (oldText, newText, budget, join) => {
        const edits = diffToEdits(oldText, newText, { budget, join })
        expect(applyTextEdits(oldText, edits)).toBe(newText)
        edits.forEach((edit, index) => {
          // Strictly greater means that two edits never even touch. The -1 lets the first edit
          // start at 0.
          expect(edit.from).toBeGreaterThan(edits[index - 1]?.to ?? -1)
          for (const offset of [edit.from, edit.to]) {
            // Takes the code units on both sides of the offset; at either end of the text there is
            // only one, which can't be a pair.
            const around = oldText.slice(Math.max(0, offset - 1), offset + 1)
            expect(around).not.toMatch(/[\ud800-\udbff][\udc00-\udfff]/)
          }
        })
      }),
      { seed: 1, numRuns: 1000 },
    ))

  test('moves a paragraph in a long note with one deletion and one insertion', () => {
    const lines = Array.from(
      { length: 60 },
      (_, i) => `line ${i} of a long note about boat ${i * 7}\n`,
    )
    const moved = lines.toSpliced(10, 2).toSpliced(40, 0, ...lines.slice(10, 12))
    const edits = diffToEdits(lines.join(''), moved.join(''))
    const length = lines.slice(10, 12).join('').length
    expect(edits.map(({ from, to, insert }) => [to - from, insert.length])).toEqual([
      [length, 0],
      [0, length],
    ])
    expect(applyTextEdits(lines.join(''), edits)).toBe(moved.join(''))
  })

  test('stays quick on long texts that share nothing but letters', () => {
    // Index and seed alone decide a letter, so each run of the test measures the same two texts.
    const letters = (seed: number) =>
      Array.from({ length: 100_000 }, (_, i) => 'ab \n'[((i * i * seed) >> 3) % 4]).join('')
    const [oldText, newText] = [letters(7), letters(13)]
    const time = processorTime(() => {
      expect(applyTextEdits(oldText, diffToEdits(oldText, newText))).toBe(newText)
    })
    expect(time).toBeLessThan(5000)
  })
})

test('refineEdits narrows a replacement to the changed words, and keeps other edits as they are', () => {
  const text = 'hello world'
  const refined = refineEdits(text, [{ from: 0, to: 11, insert: 'hello there' }])
  expect(applyTextEdits(text, refined)).toBe('hello there')
  // `hello ` fills offsets 0 to 5, so nothing before 6 may be touched. The number of edits is left
  // open, since `world` and `there` share an `r`.
  expect(Math.min(...refined.map((edit) => edit.from))).toBeGreaterThanOrEqual(6)

  // One pure insertion and one pure deletion: neither has two sides to compare, so both must come
  // back unchanged.
  const withoutReplacement = [
    { from: 0, to: 0, insert: 'hello ' },
    { from: 5, to: 11, insert: '' },
  ]
  expect(refineEdits(text, withoutReplacement)).toEqual(withoutReplacement)
})
