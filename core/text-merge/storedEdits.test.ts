import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { canonicalMarkdown } from '../note-text/reader'
import { storedEditsForChange } from './storedEdits'
import { applyTextEdits } from './textEdits'

function change(stored: string, from: string, to: string): string {
  const wanted = canonicalMarkdown(stored).replace(from, to)
  const result = applyTextEdits(stored, storedEditsForChange(stored, wanted))
  expect(canonicalMarkdown(result)).toBe(wanted)
  return result
}

describe('storedEditsForChange', () => {
  test.each([
    [
      'a word below a list without changing the list’s bullets',
      '* a\n* b\n\nold words',
      'old',
      'new',
      '* a\n* b\n\nnew words',
    ],
    [
      'a word in a list without changing the list’s bullets',
      '* a\n* old',
      'old',
      'new',
      '* a\n* new',
    ],
    [
      'one line with two, which end in CR LF like the others',
      'a\r\nb\r\nc',
      'b',
      'b\nnew',
      'a\r\nb\r\nnew\r\nc',
    ],
    ['nothing if the word isn’t there', '* a', 'x', 'y', '* a'],
  ])('replaces %s', (_name, stored, from, to, result) => {
    expect(change(stored, from, to)).toBe(result)
  })

  test('produces the wanted text, whatever was stored', () => {
    const line = fc.constantFrom(
      '* a',
      '- b',
      '+ [ ] c',
      '1) d',
      'one *two* three',
      '',
      '> q',
      '# h',
      'a\\_b',
    )
    const end = fc.constantFrom('\n', '\n', '\r\n', '\n\n\n')
    const text = fc
      .array(fc.tuple(line, end), { maxLength: 10 })
      .map((lines) => lines.flat().join(''))
    return fc.assert(
      fc.property(text, text, (stored, other) => {
        const wanted = canonicalMarkdown(other)
        const edits = storedEditsForChange(stored, wanted)
        expect(canonicalMarkdown(applyTextEdits(stored, edits))).toBe(wanted)
      }),
      { seed: 7, numRuns: 300 },
    )
  })
})
