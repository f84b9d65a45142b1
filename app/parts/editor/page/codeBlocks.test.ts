import { expect, test } from 'vitest'
import { write } from './testNote'

test.each([
  ['typed above other words', '|\nb', '```js<Enter>x<Enter>```<Enter>y', '```js\nx\n```\ny|\nb'],
  ['ended after an indented line', '|', '```<Enter>  x<Enter>```', '```\n  x\n```|'],
  ['ended in its middle', '```\nx\n|\ny\n```\nz', '```', '```\nx\n```|\ny\nz'],
  ['a typed fence deleted again', '|\nb', '```<Backspace>', '|\nb'],
  ['left by the third Enter', '```\nx|\n```\nb', '<Enter><Enter><Enter>y', '```\nx\n```\ny|\nb'],
  ['turned into text with Backspace at its start', '```\n|x\n```\nb', '<Backspace>', '|x\nb'],
  ['Backspace in the line below it', '```\nx\n```\n|b', '<Backspace>', '```\nx|\n```\nb'],
  ['Backspace in an empty line below it', '```\nx\n```\n|', '<Backspace>', '```\nx|\n```'],
  ['Delete at its end', '```\nx|\n```\nb', '<Delete>', '```\nx|\n```\nb'],
  ['a deletion that ends in it', 'a|a\n```\nx|y\n```\nb', '<Backspace>', 'a|\n```\ny\n```\nb'],
  [
    'a deletion that begins in it',
    '```\nx|y\n```\n**b|c** d',
    '<Backspace>',
    '```\nx|\n```\n**c** d',
  ],
  ['typing over a selection that begins in it', '```\nx|y\n```\nb|c', 'z', '```\nxz|\n```\nc'],
  ['deleted with all around it', 'a|a\n```\nx\n```\nb|b', '<Backspace>', 'a|b'],
  ['an indented block turned into text', 'a\n\n    x|\n\nb', '[style.monospace]', 'a\n\nx|\n\nb'],
  ['a list turned into code', '2. b|', '[style.monospace]', '```\n2. b|\n```'],
  ['Backspace under a divider', 'a\n\n---\n|b', '<Backspace>', 'a\n\n|b'],
  ['Delete over a divider', 'a\n|\n---\nb', '<Delete>', 'a\n|\nb'],
])('edits code: %s', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})
