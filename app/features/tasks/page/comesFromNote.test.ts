import { expect, test } from 'vitest'
import { comesFromNote } from './comesFromNote'

test.each([
  ['shows a note with other text too', { typedTask: false, noteText: 'Buy lemons\nAna' }, true],
  ['hides a note with nothing else', { typedTask: true, noteText: '- **Buy** lemons:' }, false],
  ['shows a note too long for a name', { typedTask: true, noteText: 'Buy it. '.repeat(20) }, true],
])('the page of a task %s', (_what, task, shown) => {
  expect(comesFromNote(task)).toBe(shown)
})
