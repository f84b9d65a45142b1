import { expect, test } from 'vitest'
import type { Inline } from './document'
import { em, green, strong, text } from './testNodes'
import { areTidy, inlinePlainText, normalizeInlines, trimInlineEdges } from './tidyInlines'

test.each<[string, Inline[], Inline[]]>([
  ['strong text inside strong text', [strong(text('a'), strong(text('b')))], [strong(text('ab'))]],
  ['strong around emphasis', [strong(em(text('a')))], [em(strong(text('a')))]],
  ['space at the edges', [green(text(' a '))], [text(' '), green(text('a')), text(' ')]],
  ['emphasis directly after emphasis', [em(text('a')), em(text('b'))], [em(text('ab'))]],
  ['emphasis that contains only a space', [text('a'), em(text(' '), em())], [text('a ')]],
])('tidies %s', (_case, nodes, tidy) => {
  expect(areTidy(nodes)).toBe(false)
  expect(normalizeInlines(nodes)).toEqual(tidy)
  expect(areTidy(tidy)).toBe(true)
})

test('removes spaces at both ends of a line', () => {
  expect(trimInlineEdges([text('  '), em(text('a')), text(' b ')])).toEqual([
    em(text('a')),
    text(' b'),
  ])
  expect(trimInlineEdges([text('  ')])).toEqual([])
})

test('includes the descriptions of images in the plain text', () => {
  const image: Inline = { type: 'image', src: 'x', alt: 'moon' }
  expect(inlinePlainText([text('a '), { type: 'link', href: 'y', children: [image] }])).toBe(
    'a moon',
  )
})
