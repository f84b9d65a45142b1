import { describe, expect, test } from 'vitest'
import type { Inline } from '../document'
import { em, green, strong, text } from '../testNodes'
import { parseInlineText, readParagraphRun } from './inlineReader'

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
