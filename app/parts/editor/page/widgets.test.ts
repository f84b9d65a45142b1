import { expect, test } from 'vitest'
import { openNote } from './testNote'
import { tick } from './widgets'

test.each([
  ['- [ ] Pack|', '- [x] Pack'],
  ['> 1. [x] Pack [ ] now|', '> 1. [ ] Pack [ ] now'],
  ['- - [ ] Pack|', '- - [x] Pack'],
  ['Press [x] to close|', null],
  ['- Press [x] to close|', null],
  ['```\n- [ ] x|\n```', null],
])('ticks only checkboxes: %j becomes %j', (before, after) => {
  const { view } = openNote(before)
  expect(tick(view, view.state.selection.main.head)).toBe(after !== null)
  expect(view.state.doc.toString()).toBe(after ?? before.replace('|', ''))
})
