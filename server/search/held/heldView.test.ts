import { typedText } from '@fendles/core/note-text/testTexts'
import { processorTime } from '@fendles/core/values/testProcessorTime'
import * as fc from 'fast-check'
import { describe, expect, test, vi } from 'vitest'
import { HeldTextUnsupportedEnvironment } from './graphemes'
import type { HeldMap, HeldText } from './heldText'
import { canonicalizeHeldText } from './heldView'

const view = (text: string, options = {}) =>
  canonicalizeHeldText(text, { revision: 3, representation: 'markdown', ...options })

describe('shows Markdown without its markers', () => {
  test.each([
    ['a **b** ++c++ ~d~', ['paragraph: a b c d']],
    ['a\n\n\nb', ['paragraph: a', 'paragraph: b']],
    ['## a *b* ##\n\n\nc', ['heading: a b ', 'paragraph: c']],
    ['a\n===\nb', ['heading: a', 'paragraph: b']],
    ['- [x] a\n-\n  1. b', ['list_item: a', 'list_item: b']],
    ['> a\n>b', ['quote: a', 'quote: b']],
    ['```js\na\n```\n\nb', ['code: a\n', 'paragraph: b']],
    ['~~~\na', ['code: a']],
    ['    a\n\n\tb', ['code: a\n\nb']],
    [
      '| a | `b\\|c` |\n|-|-|\nd<br>e|&#10;',
      ['table_cell:  a ', 'table_cell:  b|c ', 'table_cell: d\ne', 'table_cell: \n'],
    ],
    ['[a\\]](b) ![](c) ![d\\]](e)', ['paragraph: a] \ufffc d]']],
    // "&#10;" stands for a line break only in table cells.
    ['&#32;a&#10;', ['paragraph:  a&#10;']],
  ])('in %j', (text, blocks) => {
    expect(wordedBlocks(view(text))).toEqual(blocks)
  })
})

test.each([
  ['a\n\n- b\n  c\n\n**d**', ['paragraph: a', 'raw: - b', 'raw:   c', 'paragraph: d']],
  ['> > a\n\n**b**', ['raw: > > a', 'paragraph: b']],
  ['|a|\n|-|\n|b|c|\n\n**d**', ['raw: |a|', 'raw: |-|', 'raw: |b|c|', 'paragraph: d']],
  ['a<br>b\n\n**c**', ['raw: a<br>b', 'paragraph: c']],
])(
  'in %j, keeps the markers of blocks that can’t be converted, and removes the others',
  (text, blocks) => {
    expect(wordedBlocks(view(text))).toEqual(blocks)
  },
)

test('maps each character to its source, and removed markers to their position', () => {
  const text = 'e\u0301 **👩‍👧**\r\n&#32;'
  const { text: readable, maps } = view(text)
  expect(readable).toBe('é 👩‍👧\n ')
  expect(
    maps.map(({ kind, range, stored }) => [
      kind,
      readable.slice(range.start, range.end),
      stored && text.slice(stored.start, stored.end),
    ]),
  ).toEqual([
    ['text', 'é', 'e\u0301'],
    ['text', ' ', ' '],
    ['removed_syntax', '', '**'],
    ['text', '👩‍👧', '👩‍👧'],
    ['removed_syntax', '', '**'],
    ['text', '\n', '\r\n'],
    ['text', ' ', '&#32;'],
  ])
})

test('lists the links and pictures of each block with their addresses', () => {
  const { blocks } = view('a [**b**](/c) ![](/d)\ne')
  expect(blocks.map(({ annotations }) => annotations)).toEqual([
    [
      { kind: 'link', target: '/c', range: { start: 2, end: 3 } },
      { kind: 'image', target: '/d', range: { start: 4, end: 5 } },
    ],
    undefined,
    undefined,
  ])
})

test('an empty text has one empty block', () => {
  const block = { id: '3:canonical:0:0', start: 0, end: 0, text: '', kind: 'paragraph' }
  expect(view('')).toMatchObject({ fieldRevision: 3, text: '', blocks: [block], maps: [] })
})

test('the stored view keeps a text unchanged, and plain text keeps its asterisks', () => {
  const text = '**e\u0301**\r\n\r\n\rb'
  const stored = view(text, { view: 'stored' })
  expect(stored.text).toBe(text)
  expect(stored.blocks.map((block) => [block.kind, block.text])).toEqual([
    ['paragraph', '**e\u0301**'],
    ['separator', '\r\n\r\n\r'],
    ['paragraph', 'b'],
  ])
  expect(view(text, { representation: 'plain' }).text).toBe('**é**\n\n\nb')
})

describe('a block boundary set by the caller', () => {
  test('splits a line into two blocks', () => {
    // Offset 1 changes nothing, because a block ends there anyway.
    const held = view('a\r\n**b [c](d)**', { boundaries: [7, 1] })
    expect(held.blocks.map(({ id, text }) => [id, text])).toEqual([
      ['3:canonical:0:1', 'a'],
      ['3:canonical:1:2', '\n'],
      ['3:canonical:2:4', 'b '],
      ['3:canonical:4:5', 'c'],
    ])
  })

  test('leaves an empty text as one block', () => {
    expect(view('', { view: 'stored', boundaries: [0] }).blocks).toHaveLength(1)
  })

  test.each([
    ['👩‍👧', 1, 'Mandatory part boundary splits a grapheme'],
    ['a', 0.5, 'Mandatory part boundary splits a grapheme'],
    ['## a', 1, 'Mandatory part boundary has no exact readable position'],
  ])('is refused in %j at offset %d', (text, boundary, message) => {
    expect(() => view(text, { boundaries: [boundary] })).toThrow(message)
  })
})

test('throws if the environment can’t split a text into visible characters', () => {
  vi.stubGlobal('Intl', {})
  expect(() => view('a')).toThrow(HeldTextUnsupportedEnvironment)
  vi.unstubAllGlobals()
})

test('a long note is converted in reasonable time', () => {
  const text = 'a **b** [c](d)\n\n- ++e++\n\n'.repeat(10_000)
  const time = processorTime(() => expect(view(text).text).toHaveLength(10 * 10_000))
  expect(time).toBeLessThan(15_000)
})

describe('for any text', () => {
  test.each(['canonical', 'stored'])('the %s view maps every character to its source', (kind) => {
    const property = fc.property(typedText, (text) => {
      const held = view(text, { view: kind })
      expect(held.blocks.map((block) => block.text).join('')).toBe(held.text)
      expect(sourceLeftOut(held.maps, text.length)).toEqual([])
      for (const [range, sources] of sourcesOfCharacters(held, text)) {
        const character = held.text.slice(range.start, range.end)
        expect(kind === 'stored' ? sources : asShown(sources)).toBe(character)
      }
    })
    return fc.assert(property, { seed: 1, numRuns: 4000 })
  })
})

function wordedBlocks({ blocks }: HeldText): string[] {
  return blocks.flatMap(({ kind, text }) => (kind === 'separator' ? [] : [`${kind}: ${text}`]))
}

/** The stored text behind each readable character. It can be split across several maps. */
function sourcesOfCharacters({ maps }: HeldText, text: string): Map<HeldMap['range'], string> {
  const sources = new Map<HeldMap['range'], string>()
  for (const { kind, range, stored } of maps) {
    if (kind !== 'text' || !stored) continue
    sources.set(range, (sources.get(range) ?? '') + text.slice(stored.start, stored.end))
  }
  return sources
}

function asShown(source: string): string {
  const characters: Record<string, string> = { '&#32;': ' ', '\r\n': '\n', '\r': '\n' }
  return (characters[source] ?? source).normalize('NFC')
}

/** Offsets where the maps leave out or repeat part of the source. */
function sourceLeftOut(maps: readonly HeldMap[], length: number): number[] {
  const stretches = maps.flatMap(({ stored }) => (stored ? [stored] : []))
  const ends = [0, ...stretches.map(({ end }) => end)]
  const starts = [...stretches.map(({ start }) => start), length]
  return starts.filter((start, index) => start !== ends[index])
}
