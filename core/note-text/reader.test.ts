import { beforeEach, describe, expect, test } from 'vitest'
import type { Block } from './document'
import {
  analysisOf,
  analyzeMarkdown,
  canonicalMarkdown,
  clearCodecMemory,
  lexMarkdownSourceReadOnly,
  parseMarkdown,
  parseMarkdownDetailed,
  parserMemory,
} from './reader'

beforeEach(clearCodecMemory)

const kindOf = (block: Block) => (block.type === 'raw' ? block.reason : block.type)

describe('the reader', () => {
  test.each([
    ['', [], []],
    ['a\nb', ['paragraph', 'paragraph'], [1, 2]],
    ['a\n\nb', ['paragraph', 'paragraph', 'paragraph'], [1, 2, 3]],
    ['a\n', ['paragraph', 'paragraph'], [1, 2]],
    ['- a\n\nb', ['list', 'paragraph'], [1, 3]],
    ['- a\n- ', ['list'], [1]],
    ['<a href="b">c\n\nhttps://d.example', ['raw-html', 'paragraph'], [1, 3]],
    ['- a\n\n\nb', ['list', 'paragraph', 'paragraph'], [1, 2, 4]],
    ['- a\n\n  b', ['multi-block-list-item'], [1]],
    ['- a\n  b', ['multi-line-list-item'], [1]],
    ['-\n  - a\n\n  b', ['multi-block-list-item'], [1]],
    ['> a\n> > b', ['complex-blockquote'], [1]],
    [
      'a\n\n---\n\n[b]: c',
      ['paragraph', 'thematic-break', 'paragraph', 'link-definition'],
      [1, 3, 4, 5],
    ],
    ['<div>\na\n</div>\n\nb', ['raw-html', 'paragraph'], [1, 5]],
    ['a <u>b</u>\nc\n\nd', ['raw-html', 'paragraph'], [1, 4]],
    ['*a\nb*', ['other'], [1]],
    ['a\nb\n===', ['other'], [1]],
    ['| a |\n| - |\n| b | c |', ['other'], [1]],
  ])('reads the blocks of %j', (text, kinds, lines) => {
    const reading = parseMarkdownDetailed(text)
    expect(reading.doc.blocks.map(kindOf)).toEqual(kinds)
    expect(reading.lines).toEqual(lines)
  })
})

test.each([
  ['- [ ]', 'open'],
  ['- [x]', 'ticked'],
  ['- [ ] \n- a', 'open'],
  ['* [X] a', 'ticked'],
  ['1) [ ] a', 'open'],
])('the first task in %j is %s', (text, state) => {
  expect(parseMarkdown(text).blocks).toHaveProperty('0.items.0.checked', state === 'ticked')
})

test.each([
  ['* a\n* b', '- a\n- b'],
  ['a\n===', '# a'],
  ['a\r\nb', 'a\nb'],
  ['    a\n\n    b\n\n\nc', '```\na\n\nb\n```\n\n\nc'],
  ['|a|b|\n|:-|-:|', '| a | b |\n| :--- | ---: |'],
  ['> a\n>\n>b', '> a\n>\n> b'],
  ['-   a', '- &#32;&#32;a'],
  ['1. a\n1. b', '1. a\n2. b'],
  ['10. May Rome\n12. May Oslo', '10. May Rome\n12. May Oslo'],
])('the canonical text of %j is %j', (text, canonical) => {
  expect(canonicalMarkdown(text)).toBe(canonical)
  expect(parseMarkdown(canonical)).toEqual(parseMarkdown(text))
})

test('keeps a note as raw text if rewriting would change its meaning', () => {
  const text = '\\[a]\n\n[a]: b\n\n* c'
  expect(analyzeMarkdown(text)).toMatchObject({
    doc: { blocks: [{ type: 'raw', reason: 'other', source: text }] },
    serialized: { lines: text.split('\n') },
  })
})

test('reports a loose nested list once, at the outermost list', () => {
  const { warnings } = parseMarkdownDetailed('a\n\n- b\n  - c\n\n  - d\n- e')
  expect(warnings).toEqual([{ kind: 'loose-list', line: 3 }])
})

test('returns the same cached note from analysisOf, and a copy of it from parseMarkdown', () => {
  const analysis = analysisOf('a *b*')
  expect(analysisOf('a *b*')).toBe(analysis)
  parseMarkdown('a *b*').blocks.pop()
  expect(analysis.doc.blocks).toHaveLength(1)
})

test('reports the size of the cache, which can be cleared', () => {
  analysisOf('a *b*')
  expect(parserMemory()).toMatchObject({ limit: 2_200_000 })
  expect(parserMemory().chars).toBeGreaterThan(0)
  clearCodecMemory()
  expect(parserMemory()).toMatchObject({ entries: 0, chars: 0 })
})

test('returns tokens only if, joined together, they are exactly the text', () => {
  const text = 'a\n\n- b\n'
  expect(
    lexMarkdownSourceReadOnly(text)
      ?.map((token) => token.raw)
      .join(''),
  ).toBe(text)
  expect(lexMarkdownSourceReadOnly('a\r\nb')).toBeNull()
})
