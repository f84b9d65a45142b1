import { describe, expect, test } from 'vitest'
import { processorTime } from '../../values/testProcessorTime'
import type { Inline } from '../document'
import { green, text, underline, yellow } from '../testNodes'
import { marksThatReadBack } from './marksThatReadBack'

const lineBreak: Inline = { type: 'break' }

describe('marksThatReadBack', () => {
  test.each<[string, Inline[], Inline[], [underline: number, highlight: number]]>([
    ['keeps a highlight', [green(text('a'))], [green(text('a'))], [0, 0]],
    [
      'drops the mark around a line break',
      [underline(text('a')), yellow(lineBreak)],
      [underline(text('a')), lineBreak],
      [0, 1],
    ],
    [
      'drops all marks if more than one can’t be read back',
      [underline(lineBreak), yellow(text('a')), underline(lineBreak)],
      [lineBreak, text('a'), lineBreak],
      [2, 1],
    ],
  ])('%s', (_case, line, kept, [underlines, highlights]) => {
    expect(marksThatReadBack(line)).toEqual({
      line: kept,
      dropped: { underline: underlines, highlight: highlights },
    })
  })

  test('keeps a highlight with a line break in a table cell', () => {
    const line = [yellow(text('a|b'), lineBreak, text('c'))]
    expect(marksThatReadBack(line, { table: true }).line).toEqual(line)
  })

  test('drops thousands of marks without hanging', () => {
    const line = Array.from({ length: 2000 }, () => [yellow(lineBreak), text('a')]).flat()
    const time = processorTime(() => {
      expect(marksThatReadBack(line).dropped.highlight).toBe(2000)
    })
    expect(time).toBeLessThan(20_000)
  })
})
