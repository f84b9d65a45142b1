import { expect, test } from 'vitest'
import { comesFromNote } from './comesFromNote'

test.each([
  ['is one of several things in its note', { typedTask: false, noteText: 'Buy lemons\nAna' }, true],
  ['is all that its note says', { typedTask: true, noteText: '- **Buy** lemons:' }, false],
  ['has a name that was cut short', { typedTask: true, noteText: 'Buy it. '.repeat(20) }, true],
])('shows the note of a task that %s: $2', (_what, task, shown) => {
  expect(comesFromNote(task)).toBe(shown)
})
