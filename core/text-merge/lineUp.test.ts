import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { canonicalMarkdown } from '../note-text/reader'
import { lineUp, lineUpTexts } from './lineUp'

describe('lineUp', () => {
  test('maps every offset of a canonical text to itself', () => {
    const texts = lineUp('- a\n- b')
    expect(texts.identical).toBe(true)
    expect(texts.toStored(2)).toBe(2)
  })

  test('maps offsets of a text that is stored with carriage returns', () => {
    const texts = lineUp('a\r\nb')
    expect(texts.canonical).toBe('a\nb')
    expect([0, 1, 2, 3].map((offset) => texts.toStored(offset))).toEqual([0, 1, 3, 4])
    expect([0, 1, 2, 3, 4].map((offset) => texts.toCanonical(offset))).toEqual([0, 1, 1, 2, 3])
  })

  test.each([
    ['a\r\nb\r\nc\nd', 'x\r\ny'],
    ['a\r\nb\nc', 'x\ny'],
    ['a\rb\r\nc\nd', 'x\ny'],
  ])('inserts “\\r\\n” into %j only if most lines end with it', (stored, inserted) => {
    expect(lineUp(stored).finishInsert('x\ny')).toBe(inserted)
  })

  describe('in a line that is stored differently', () => {
    const texts = lineUpTexts('one\n* two words\nend', 'one\n- two words\nend')
    const offset = texts.canonical.indexOf('words')
    const edit = { from: offset, to: offset + 5, insert: 'x' }

    test('toStored returns the start or end of the line', () => {
      expect(texts.toStored(offset, 'start')).toBe(4)
      expect(texts.toStored(offset, 'end')).toBe(16)
    })

    test('mapFine finds the exact place of an edit', () => {
      expect(texts.mapFine(edit)).toEqual({ from: 10, to: 15, insert: 'x' })
    })

    test('widen extends an edit to the whole line', () => {
      expect(texts.widen(edit)).toEqual({ from: 4, to: 16, insert: '- two x\n' })
    })
  })

  test('maps offsets correctly after a block that differs in two places', () => {
    const stored = '    code\n\n    code\n\n# End'
    const texts = lineUp(stored)
    expect(texts.toStored(texts.canonical.indexOf('# End'))).toBe(stored.indexOf('# End'))
  })

  test('extends a range to the whole block, then to its neighbours', () => {
    const texts = lineUp('first\n\n* a\n* b\n\nlast')
    const { canonical } = texts
    const inList = canonical.indexOf('b')
    const grown = (times: number) => {
      const { from, to } = texts.growBlocks(inList, inList, times)
      return canonical.slice(from, to)
    }
    expect(grown(1)).toContain('- a\n- b')
    expect(grown(1)).not.toContain('first')
    expect(grown(2)).toContain('last')
    expect(grown(3)).toBe(canonical)
  })

  const line = fc.constantFrom(
    '* a',
    '- b',
    '1) c',
    'word *two*',
    '',
    '| a |',
    '> q',
    '__x__',
    'a\\_b',
  )
  const stored = fc
    .array(fc.tuple(line, fc.constantFrom('\n', '\n', '\r\n', '\n\n\n')), { maxLength: 14 })
    .map((lines) => lines.flat().join(''))

  test('keeps the order of offsets', () =>
    fc.assert(
      fc.property(stored, (text) => {
        const texts = lineUp(text)
        expect(texts.canonical).toBe(canonicalMarkdown(text))
        let before = 0
        for (let offset = 0; offset <= texts.canonical.length; offset++) {
          const mapped = texts.toStored(offset)
          expect(mapped).toBeGreaterThanOrEqual(before)
          before = mapped
        }
        expect(before).toBe(text.length)
      }),
      { seed: 6, numRuns: 300 },
    ))
})
