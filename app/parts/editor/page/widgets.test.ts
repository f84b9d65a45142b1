import { expect, test } from 'vitest'
import { openNote } from './testNote'

test.each([
  ['ticks a checkbox', '- [ ] Pack|', '- [x] Pack|'],
  ['unticks a checkbox in a quoted list', '> 1. [x] Pack [ ] now|', '> 1. [ ] Pack [ ] now|'],
  ['ticks a checkbox after two bullets', '- - [ ] Pack|', '- - [x] Pack|'],
  ['ignores brackets in plain text', 'Press [x] to close|', 'Press [x] to close|'],
  ['ignores brackets in the text of an item', '- Press [x] to close|', '- Press [x] to close|'],
  ['ignores checkboxes in code', '```\n- [ ] x|\n```', '```\n- [ ] x|\n```'],
])('%s', (_what, before, after) => {
  const note = openNote(before)
  note.press('Mod-Enter')
  expect(note.shown()).toBe(after)
})
