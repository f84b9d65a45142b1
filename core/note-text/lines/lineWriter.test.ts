import { describe, expect, test } from 'vitest'
import type { Inline } from '../document'
import { parseInlineText } from '../reading/inlineReader'
import { code, green, link, strong, text, underline, yellow } from '../testNodes'
import { lineWritesBack, linksOnceWritten, writeLine } from './lineWriter'

describe('writes a line that parses back to the same nodes', () => {
  test.each<[string, Inline[]]>([
    ['buy milk', [text('buy milk')]],
    ['2 * 3 * 4 and snake_case_name', [text('2 * 3 * 4 and snake_case_name')]],
    ['a \\*b\\*', [text('a *b*')]],
    ['\\*a\\* \\ b', [text('*a* \\ b')]],
    ['C:\\\\&#32;', [text('C:\\ ')]],
    ['\\$a **b** c\\$', [text('$a '), strong(text('b')), text(' c$')]],
    ['&#32;x&#32;', [text(' x ')]],
    ['a&#9;b', [text('a\tb')]],
    ['\\&#32;', [text('&#32;')]],
    ['ann\\@example.com', [text('ann@example.com')]],
    ['ann\\@example.com **b**', [text('ann@example.com '), strong(text('b'))]],
    ['Buy **milk** today', [text('Buy '), strong(text('milk')), text(' today')]],
    ['a++b++c', [text('a'), underline(text('b')), text('c')]],
    ['a \\+\\+b++c++d\\+\\+ e', [text('a ++b'), underline(text('c')), text('d++ e')]],
    ['=={green}a===={yellow}b==', [green(text('a')), yellow(text('b'))]],
    ['``a`b``', [code('a`b')]],
    ['`` `a ``', [code('`a')]],
    ['`a\\`', [code('a\\')]],
    ['[a](<>)', [link('', text('a'))]],
    ['[a](<b c>)', [link('b c', text('a'))]],
    ['[a](<b(c>)', [link('b(c', text('a'))]],
    [
      'see https://example.com/a_b',
      [text('see '), link('https://example.com/a_b', text('https://example.com/a_b'))],
    ],
    ['wow\\![a](b)', [text('wow!'), link('b', text('a'))]],
    ['![a\\]](b "c \\"d\\"")', [{ type: 'image', src: 'b', alt: 'a]', title: 'c "d"' }]],
  ])('%s', (written, line) => {
    expect(writeLine(line, {}).text).toBe(written)
    expect(parseInlineText(written).nodes).toEqual(line)
  })
})

test('keeps a table cell on its line and in its column', () => {
  const { text: written } = writeLine([text('a|b\nc'), { type: 'break' }, code('d|e')], {
    table: true,
  })
  expect(written).toBe('a\\|b&#10;c<br>`d\\|e`')
})

test('reports that a typed web address will be parsed as a link', () => {
  const line = [text('see https://example.com')]
  expect(writeLine(line, {})).toMatchObject({
    text: 'see https://example.com',
    reads: [text('see '), link('https://example.com', text('https://example.com'))],
  })
  expect(lineWritesBack(line)).toBe(false)
  expect(lineWritesBack([text('a *b* ++c++')])).toBe(true)
  expect(linksOnceWritten([...line, text(' or '), link('/x', text('y'))])).toEqual([
    'https://example.com',
    '/x',
  ])
})

test.each([
  ['See www.example.org/a_b_c now', 'See www.example.org/a_b_c now'],
  ['**https://a.example/x_y**', '\\*\\*[https://a.example/x\\_y](https://a.example/x_y)\\*\\*'],
])('keeps the web address in %j intact', (words, written) => {
  expect(writeLine([text(words)], {}).text).toBe(written)
})
