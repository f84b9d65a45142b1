import { expect, test } from 'vitest'
import { write } from './testNote'

test.each([
  ['typed above other words', '|\nb', '```js<Enter>x<Enter>```<Enter>y', '```js\nx\n```\ny|\nb'],
  ['ended behind an indent', '|', '```<Enter>  x<Enter>```', '```\n  x\n```|'],
  ['ended in its middle', '```\nx\n|\ny\n```\nz', '```', '```\nx\n```|\ny\nz'],
  ['a typed fence taken back', '|\nb', '```<Backspace>', '|\nb'],
  ['left by the third Enter', '```\nx|\n```\nb', '<Enter><Enter><Enter>y', '```\nx\n```\ny|\nb'],
  ['ended at its start', '```\n|x\n```\nb', '<Backspace>', '|x\nb'],
  ['words behind it', '```\nx\n```\n|b', '<Backspace>', '```\nx|\n```\nb'],
  ['an empty line behind it', '```\nx\n```\n|', '<Backspace>', '```\nx|\n```'],
  ['Delete at its end', '```\nx|\n```\nb', '<Delete>', '```\nx|\n```\nb'],
  ['deleted into it', 'a|a\n```\nx|y\n```\nb', '<Backspace>', 'a|\n```\ny\n```\nb'],
  ['deleted out of it', '```\nx|y\n```\n**b|c** d', '<Backspace>', '```\nx|\n```\n**c** d'],
  ['typed over its edge', '```\nx|y\n```\nb|c', 'z', '```\nxz|\n```\nc'],
  ['deleted with all around it', 'a|a\n```\nx\n```\nb|b', '<Backspace>', 'a|b'],
  ['an indented one ended', 'a\n\n    x|\n\nb', '[style.monospace]', 'a\n\nx|\n\nb'],
  ['a list made code', '2. b|', '[style.monospace]', '```\n2. b|\n```'],
  ['Backspace under a divider', 'a\n\n---\n|b', '<Backspace>', 'a\n\n|b'],
  ['Delete over a divider', 'a\n|\n---\nb', '<Delete>', 'a\n|\nb'],
])('code: %s', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})
