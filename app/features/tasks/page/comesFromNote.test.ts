import { expect, test } from 'vitest'
import { comesFromNote } from './comesFromNote'

test.each([
  [
    'shows its note if that contains other text too',
    { typedTask: false, noteText: 'Buy lemons\nAna' },
    true,
  ],
  [
    'hides its note if that contains nothing else',
    { typedTask: true, noteText: '- **Buy** lemons:' },
    false,
  ],
  [
    'shows its note if that is too long for the task’s name',
    { typedTask: true, noteText: 'Buy it. '.repeat(20) },
    true,
  ],
])('the page of a task %s', (_what, task, shown) => {
  expect(comesFromNote(task)).toBe(shown)
})
