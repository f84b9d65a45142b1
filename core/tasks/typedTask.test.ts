import { expect, test } from 'vitest'
import { isPersonsOwnTask, isTypedTaskNote } from './typedTask'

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

test.each([
  [
    'a checkbox line',
    { line: '- [ ] Milk', words: 'Milk', noteText: 'Shopping\n- [ ] Milk' },
    true,
  ],
  ['all that the note says', { line: 'Buy milk!', words: 'buy milk', noteText: 'Buy milk!' }, true],
  ['part of a note', { line: 'Buy milk', words: 'Buy milk', noteText: 'Buy milk and tea' }, false],
  ['no words', { line: '!', words: '!', noteText: '!' }, false],
])("%s is the person's own task: %s", (_case, task, own) => {
  expect(isPersonsOwnTask(task)).toBe(own)
})
