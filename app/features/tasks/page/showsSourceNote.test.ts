import { expect, test } from 'vitest'
import { showsSourceNote } from './showsSourceNote'

test.each([
  [
    'shows a note that contains more than the task',
    { typedTask: false, noteText: 'Buy lemons\nAna' },
    true,
  ],
  [
    'hides a note that only contains the task',
    { typedTask: true, noteText: '- **Buy** lemons:' },
    false,
  ],
  [
    'shows a note whose text is too long for the task’s name',
    { typedTask: true, noteText: 'Buy it. '.repeat(20) },
    true,
  ],
])('the page of a task %s', (_what, task, shown) => {
  expect(showsSourceNote(task)).toBe(shown)
})
