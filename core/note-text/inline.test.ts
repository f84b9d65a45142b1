import { describe, expect, test } from 'vitest'
import type { Inline } from './document'
import { parseInlineText, readParagraphRun } from './inline'
import { areTidy, inlinePlainText, normalizeInlines, trimInlineEdges } from './tidyInlines'

const text = (words: string): Inline => ({ type: 'text', text: words })
const em = (...children: Inline[]): Inline => ({ type: 'em', children })
const strong = (...children: Inline[]): Inline => ({ type: 'strong', children })
const green = (...children: Inline[]): Inline => ({ type: 'highlight', color: 'green', children })

describe('reading a line', () => {
  test.each<[string, Inline[]]>([
    ['a <em>b</em>', [text('a '), em(text('b'))]],
    ['***a***', [em(strong(text('a')))]],
    ['=={green}a **b**==', [green(text('a '), strong(text('b')))]],
    ['**b**++c++', [strong(text('b')), { type: 'underline', children: [text('c')] }]],
    ['&#32;a&#9;&amp; &#65;', [text(' a\t&amp; &#65;')]],
    ['\\*a\\*', [text('*a*')]],
    [
      'www.example.com/a++b++',
      [
        {
          type: 'link',
          href: 'http://www.example.com/a++b++',
          children: [text('www.example.com/a++b++')],
        },
      ],
    ],
    ['![a \\[b\\]](c "d")', [{ type: 'image', src: 'c', alt: 'a [b]', title: 'd' }]],
  ])('%s', (source, nodes) => {
    expect(parseInlineText(source)).toMatchObject({ nodes, state: { unsupported: null } })
  })

  test.each([
    ['a <em>b', 'raw-html'],
    ['<u>a</u>', 'raw-html'],
    ['a<br>b', 'raw-html'],
    ['*a\nb*', 'other'],
  ])('%j has no nodes of its own', (source, reason) => {
    expect(parseInlineText(source).state.unsupported).toBe(reason)
  })

  test('a table cell holds breaks, pipes and line feeds', () => {
    const { nodes } = parseInlineText('a\\|b<br>c&#10;d', { tableCell: true })
    expect(nodes).toEqual([text('a|b'), { type: 'break' }, text('c\nd')])
  })
})

test('a run of lines reads line by line, or not at all', () => {
  expect(readParagraphRun('a  \n  b\\\nc')).toEqual([[text('a  ')], [text('b\\')], [text('c')]])
  expect(readParagraphRun('a\n\nb')).toBeNull()
  expect(readParagraphRun('a\n- b')).toBeNull()
})

test.each<[string, Inline[], Inline[]]>([
  ['a mark in its own kind', [strong(text('a'), strong(text('b')))], [strong(text('ab'))]],
  ['strong around emphasis', [strong(em(text('a')))], [em(strong(text('a')))]],
  ['space at the edges', [green(text(' a '))], [text(' '), green(text('a')), text(' ')]],
  ['marks in a row', [em(text('a')), em(text('b'))], [em(text('ab'))]],
  ['only space inside', [text('a'), em(text(' '), em())], [text('a ')]],
])('tidies %s', (_case, nodes, tidy) => {
  expect(areTidy(nodes)).toBe(false)
  expect(normalizeInlines(nodes)).toEqual(tidy)
  expect(areTidy(tidy)).toBe(true)
})

test('trims a line and gives its words', () => {
  expect(trimInlineEdges([text('  '), em(text('a')), text(' b ')])).toEqual([
    em(text('a')),
    text(' b'),
  ])
  expect(trimInlineEdges([text('  ')])).toEqual([])
  const image: Inline = { type: 'image', src: 'x', alt: 'moon' }
  expect(inlinePlainText([text('a '), { type: 'link', href: 'y', children: [image] }])).toBe(
    'a moon',
  )
})
