/*
 * Checks when a note's title is worth showing next to its task, with cases on both sides of the
 * length and shared-word limits.
 */
import { expect, test } from 'vitest'
import { noteLineTitle } from './noteLineTitle'

// "Buy milk" is too short for the same beginning to count. The summer holiday texts share only two
// of four longer words, which is below 0.7.
test.each([
  ['Buy milk', 'Shopping '],
  ['Buy milk', 'Buy milk and tea'],
  ['Book flights for the summer holiday', 'Summer holiday: things to pack'],
])('next to the task %j, shows the note title %j', (text, title) => {
  expect(noteLineTitle(text, title, false)).toBe(title.trim())
})

// "Buy tickets for Rome" has exactly 20 characters, the least for which the same beginning hides a
// title.
test.each([
  ['Buy milk', ' '],
  ['Buy milk', 'BUY MILK'],
  ['Buy tickets for Rome', 'Buy tickets for Rome in May'],
  ['Book flights for the summer holiday', 'Summer holiday: flights to book'],
])('next to the task %j, hides the note title %j', (text, title) => {
  expect(noteLineTitle(text, title, false)).toBeNull()
})

test('shows no note title if the note consists only of the task', () => {
  expect(noteLineTitle('Buy milk', 'Shopping', true)).toBeNull()
})
