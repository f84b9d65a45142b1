import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { lexBlocks } from './lexing/lexer'
import { separateLines } from './separateLines'

test.each([
  ['a signature in a mail', 'Ana\n-- \nAna Lopes', 'Ana\n\n-- \nAna Lopes'],
  ['a divider', 'a\n---\nb', 'a\n\n---\nb'],
  ['a long divider', `a\n${'-'.repeat(40)}`, `a\n\n${'-'.repeat(40)}`],
  ['a quoted divider', '> a\n> ---', '> a\n>\n> ---'],
  ['a row of equals signs', 'Total\n=====', 'Total\n\\====='],
  ['HTML', '<div>\n<p>x</p>\n</div>\nb', '\\<div>\n\\<p>x</p>\n\\</div>\nb'],
  ['a comment', '<!-- x\n\n# a', '\\<!-- x\n\n# a'],
  ['names in brackets', '[Tom]: yes\n[Ann]: no', '\\[Tom]: yes\n\\[Ann]: no'],
  ['indented paragraphs', '\ta\n\n    b', '&#9;a\n\n&#32;   b'],
  ['an answer below a quoted mail', '> > a\n> b\nc', '> > a\n>\n> b\n\nc'],
  ['text below a list and a table', '- a\nb\n\n|c|\n|-|\nd', '- a\n\nb\n\n|c|\n|-|\n\nd'],
  ['a table below text', 'a|b\n|c|\n|-|', 'a|b\n\n|c|\n|-|'],
  ['a fence without a second one', 'a\n```\n# b', 'a\n\\```\n# b'],
  ['a lone dash', 'a\n-\nb', 'a\n\n-\nb'],
  ['a year', '1914. War', '1914\\. War'],
  ['inline code', 'Run\n  ```npm i``` first', null],
  ['a long diary', 'Sea\n===\n\n'.repeat(12_000), 'Sea\n\\===\n\n'.repeat(12_000)],
  ['long code', `\`\`\`\n${'<p>\n\na\n'.repeat(3000)}\`\`\``, null],
  ['Markdown', '# a\n- b\n  c\n1. d\n\n```\n<p>\n```\n> **e**', null],
])('keeps the lines of a text with %s apart', (_what, text, separated) => {
  expect(separateLines(text)).toBe(separated ?? text)
})

test('the rest of the app reads the separated lines like the editor', async () => {
  const signs = ['-', '--', '---', '=', '<p>', '</b>', '<!--', '[a]:', '|', '```', '~~~']
  const starts = [' ', '    ', '\t', '> ', '- ', '1. ', '# ']
  const piece = fc.constantFrom('a', '\n', '\n', '\n\n', ...signs, ...starts)
  await fc.assert(
    fc.property(fc.array(piece, { maxLength: 12 }), (pieces) => {
      const text = separateLines(pieces.join(''))
      const effects = lexBlocks(text).filter(
        ({ type, raw }) =>
          ['html', 'def'].includes(type) ||
          (type === 'heading' && /^\s*[^\s#]/.test(raw)) ||
          (type === 'code' && !/^\s*(?:```|~~~)/.test(raw)),
      )
      expect({ text, effects }).toEqual({ text, effects: [] })
    }),
    { seed: 1, numRuns: 3000 },
  )
})
