import { expect, test } from 'vitest'
import { hasContent } from './hasContent'

test.each([
  ['an empty checkbox', '- [ ] '],
  ['an empty list item', '1. '],
  ['an empty heading, an empty quote and a divider', '## \n> \n---'],
  ['an empty code block', '```\n\n```'],
])('doesn’t count %s as content', (_what, body) => {
  expect(hasContent({ title: '', body })).toBe(false)
})

test.each([
  ['a checkbox with text', '- [ ] a'],
  ['a single character', '?'],
  ['what Markdown reads as a link definition', '[Wifi]: blue-heron.7'],
  ['what Markdown reads as an empty list item', '2026.'],
  ['an image', '![](fendles://attachment/1)'],
  ['text below many empty lines', `${'\n'.repeat(1000)}a`],
])('counts %s as content', (_what, body) => {
  expect(hasContent({ title: '', body })).toBe(true)
})
