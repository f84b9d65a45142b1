import { expect, test } from 'vitest'
import { isTypedTaskNote } from './typedTask'

test.each([
  ['Buy milk \n', ['Buy milk'], true],
  ['Buy milk\nand tea', ['Buy milk\nand tea'], false],
  ['Buy milk', ['Buy milk', 'Buy milk'], false],
  ['Buy milk', ['milk'], false],
  [' ', [''], false],
])('%j with tasks at %j is a typed task: %s', (content, anchors, typed) => {
  const links = anchors.map((anchorText) => ({ anchorText, cameAgain: false }))
  const next = { anchorText: 'Buy milk', cameAgain: true }
  const subtask = { anchorText: null, cameAgain: false }
  expect(isTypedTaskNote({ content }, [next, subtask, ...links])).toBe(typed)
})
