import { describe, expect, test } from 'vitest'
import type { Block, Inline, ListBlock, ListItem } from './document'
import { parseMarkdown } from './reader'
import { serializeBlocks, serializeMarkdown } from './writer'
import type { SerializeDetail } from './writing/serializedBlocks'

const words = (text: string): Inline[] => (text === '' ? [] : [{ type: 'text', text }])
const line = (text: string): Block => ({ type: 'paragraph', children: words(text) })
const item = (text: string, more: Partial<ListItem> = {}): ListItem => ({
  checked: null,
  children: words(text),
  sublists: [],
  ...more,
})
const list = (...items: (string | ListItem)[]): ListBlock => ({
  type: 'list',
  ordered: false,
  start: 1,
  items: items.map((one) => (typeof one === 'string' ? item(one) : one)),
})
const numbered = (start: number, ...items: (string | ListItem)[]): ListBlock => ({
  ...list(...items),
  ordered: true,
  start,
})
const quote = (...lines: string[]): Block => ({ type: 'quote', lines: lines.map(words) })
const code = (text: string, lang = ''): Block => ({ type: 'code', lang, text })
const table = (...rows: string[][]): Block => {
  const [header = [], ...body] = rows.map((row) => row.map(words))
  return { type: 'table', header, rows: body }
}

describe('blocks that parse back to the same blocks', () => {
  test.each<[string, Block[]]>([
    ['a\n\nb', [line('a'), line(''), line('b')]],
    ['- a\n\nb', [list('a'), line('b')]],
    ['- a\n\n\nb', [list('a'), line(''), line('b')]],
    ['a\n\n-', [line('a'), list('')]],
    ['a\n\n3. b', [line('a'), numbered(3, 'b')]],
    ['a\n1. b', [line('a'), numbered(1, 'b')]],
    [
      'a\n> b\n```\nc\n```\n## d\ne',
      [
        line('a'),
        quote('b'),
        code('c'),
        { type: 'heading', level: 2, children: words('d') },
        line('e'),
      ],
    ],
    ['> a\n>\n-', [quote('a', ''), list('')]],
    ['> a\n\n-', [quote('a'), list('')]],
    ['- a\n* b\n- c', [list('a'), list('b'), list('c')]],
    [
      '- \\- x\n- \\--\n- \\[ ] milk\n- [ ] \\[x] done\n- [x]',
      [
        list(
          '- x',
          '--',
          '[ ] milk',
          item('[x] done', { checked: false }),
          item('', { checked: true }),
        ),
      ],
    ],
    [
      '- a\n  - b\n  * c\n  - d',
      [list(item('a', { sublists: [list('b'), list('c'), list('d')] }))],
    ],
    [
      '- a\n\n  -\n- b\n\n  2. c',
      [list(item('a', { sublists: [list('')] }), item('b', { sublists: [numbered(2, 'c')] }))],
    ],
    ['- 12. May', [list({ checked: null, children: [], sublists: [numbered(12, 'May')] })]],
    ['9. a\n10. b\n    - c\n11. d', [numbered(9, 'a', item('b', { sublists: [list('c')] }), 'd')]],
    ['`````\n````\n`````', [code('````')]],
    ['~~~a`b\n~~~', [code('', 'a`b')]],
    ['| a | | b\\|c |\n| --- | --- | --- |\n| d | | |', [table(['a', '', 'b|c'], ['d', '', ''])]],
    ['# a \\##', [{ type: 'heading', level: 1, children: words('a ##') }]],
  ])('writes blocks as %j', (text, blocks) => {
    expect(serializeMarkdown({ blocks })).toBe(text)
    expect(parseMarkdown(text)).toEqual({ blocks })
  })
})

describe('plain text that looks like Markdown', () => {
  test.each([
    ['\\# a', ['# a']],
    ['#a', ['#a']],
    ['1\\. a', ['1. a']],
    ['a\n1\\. b\n2. c', ['a', '1. b', '2. c']],
    ['a\n\\---', ['a', '---']],
    ['a\n\\===', ['a', '===']],
    ['a | b\n--- \\| ---', ['a | b', '--- | ---']],
    ['\\> a\n\\- b\n\\+ c', ['> a', '- b', '+ c']],
    ['\\```\n\\~~~', ['```', '~~~']],
    ['\\[a]: b', ['[a]: b']],
    ['\\<div>', ['<div>']],
    ['a \\*b\nc* d', ['a *b', 'c* d']],
    ['a \\`b\nc` d', ['a `b', 'c` d']],
    ['a\\\nb', ['a\\', 'b']],
  ])('is written as %j', (text, lines) => {
    const blocks = lines.map(line)
    expect(serializeMarkdown({ blocks })).toBe(text)
    expect(parseMarkdown(text)).toEqual({ blocks })
  })
})

test('reports the lines of each block and the position of each text', () => {
  const detail: SerializeDetail = {}
  const nested = list(item('a', { checked: true, sublists: [numbered(1, 'b')] }))
  const blocks = [nested, line('c'), table(['d', '', 'e'], ['f', '', '']), quote('g', 'h')]
  const { lines, ranges } = serializeBlocks(blocks, detail)
  expect(ranges).toEqual([
    { from: 0, to: 2 },
    { from: 2, to: 4 },
    { from: 4, to: 8 },
    { from: 8, to: 10 },
  ])
  expect(detail.separated).toEqual([undefined, true, true])
  const texts = detail.spots?.map(({ path, line: at, col, length }) => [
    path.join('.'),
    lines[at]?.slice(col, length === undefined ? undefined : col + length),
  ])
  expect(texts).toEqual([
    ['0', 'a'],
    ['0.0.0', 'b'],
    ['', 'c'],
    ['0.0', 'd'],
    ['0.1', ''],
    ['0.2', 'e'],
    ['1.0', 'f'],
    ['1.1', ''],
    ['1.2', ''],
    ['0', 'g'],
    ['1', 'h'],
  ])
})
