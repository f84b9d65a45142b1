import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { blankLinesBetween, writeBlock, writeBlocks } from './blockWriter'
import { parseMarkdown } from './reader'
import { typedText } from './testTexts'
import { serializeMarkdown } from './writer'
import { blockWindow } from './writing/blockWindow'

const blocksOf = (text: string) => parseMarkdown(text).blocks

test.each([
  [
    'a line is written together with its paragraph and the next block',
    'a\nb\nc\n\n\n# d',
    1,
    [0, 6],
  ],
  ['an empty line is written together with the lists around it', '# a\n- b\n\n\n* c', 2, [1, 5]],
  [
    'a list is written together with the paragraph after it and the next block',
    '- a\n\n\nb\n\nc\nd',
    0,
    [0, 5],
  ],
  ['nothing is written past the end', 'a', 1, [1, 1]],
])('%s', (_case, text, index, [from, to]) => {
  expect(blockWindow(blocksOf(text), index)).toEqual({ from, to })
})

test('writes a few blocks exactly as in the whole note', () => {
  const ends = fc.tuple(fc.nat(20), fc.nat(20))
  const asInTheNote = fc.property(typedText, ends, (text, [one, other]) => {
    const blocks = blocksOf(text)
    const [from = 0, to = 0] = [one, other].sort((a, b) => a - b)
    const whole = writeBlocks(blocks, 0, blocks.length)
    expect(writeBlocks(blocks, from, Math.min(to, blocks.length))).toEqual(whole.slice(from, to))
    const texts = whole.map((block) => (block.blankBefore ? '\n' : '') + block.text)
    expect(texts.join('\n')).toBe(serializeMarkdown({ blocks }))
  })
  return fc.assert(asInTheNote, { seed: 1, numRuns: 2000 })
})

describe('finds the visible text of a block and its position in the Markdown', () => {
  test.each<[string, [path: string, shown: string, start: number, end: number][]]>([
    ['a **b**', [['', 'a b', 0, 7]]],
    ['# a', [['', 'a', 2, 3]]],
    [
      '- [ ] a\n  1. b',
      [
        ['0', 'a', 6, 7],
        ['0.0.0', 'b', 13, 14],
      ],
    ],
    [
      '| a | b\\|c |\n| --- | --- |\n| d | |',
      [
        ['0.0', 'a', 2, 3],
        ['0.1', 'b|c', 6, 10],
        ['1.0', 'd', 29, 30],
        ['1.1', '', 32, 32],
      ],
    ],
    ['```x\na\nb\n```', [['', 'a\nb', 5, 8]]],
    ['---', [['', '---', 0, 3]]],
  ])('in %j', (text, runs) => {
    const written = writeBlocks(blocksOf(text), 0, 1).flatMap((block) => block.runs)
    expect(
      written.map(({ path, shown, start, end }) => [path.join('.'), shown, start, end]),
    ).toEqual(runs)
  })
})

test('returns one empty piece of text for an empty line', () => {
  const [, empty] = writeBlocks(blocksOf('a\n\nb'), 0, 2)
  expect(empty?.runs).toEqual([{ path: [], shown: '', from: [0], to: [], start: 0, end: 0 }])
})

test('adds an empty line or changes the marker if the previous block requires it', () => {
  const [list, other] = blocksOf('- a\n* b')
  const [line] = blocksOf('c')
  if (!list || !other || !line) throw new Error('There should be two lists and a line.')
  expect(writeBlock(list)).toMatchObject({ marker: '-', blankBefore: false })
  expect(writeBlock(other)).toMatchObject({ marker: '-', lines: ['- b'] })
  expect(writeBlock(other, list)).toMatchObject({ marker: '*', lines: ['* b'] })
  expect(writeBlock(line, list)).toMatchObject({ blankBefore: true, lines: ['c'], marker: null })
  expect(blankLinesBetween(list, line)).toBe(1)
  expect(blankLinesBetween(line, line)).toBe(0)
})
